#pragma once
#include "power/artifacts/Artifacts.h"
#include "ui/popups/PopupParameters.h"

/// Which artifact PopupName::ArtifactStats shows.
struct ArtifactStatsPopupParameters : PopupParameters {
    ArtifactStatsPopupParameters(::Artifact artifact, bool authority)
        : Artifact(std::move(artifact)), Authority(authority) {}
    ::Artifact Artifact;
    bool Authority;  // false: it is another player's
};
