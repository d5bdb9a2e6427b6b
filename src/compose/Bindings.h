#pragma once
#include "engine/core/Container.h"

/// One place in a context's order of bindings. Empty ones wait for features to come.
struct Installer {
    const char* name;
    void (*install)(Container&) = nullptr;
};
template <size_t N>
void InstallAll(const Installer (&installers)[N], Container& container) {
    for (const Installer& installer : installers)
        if (installer.install) installer.install(container);
}

void InstallProject(Container& container);
void InstallEntry(Container& container);
void InstallMainMenu(Container& container);
void InstallCampaignMode(Container& container);
