#pragma once
#include "engine/core/Task.h"

class Templates;
class World;
class Container;

/// What the machine itself asks: sign-in, permission, payment. It lies above everything of the game; while it is open
/// the game has neither focus nor frames of its own.
class SystemDialogs {
public:
    virtual ~SystemDialogs() = default;
    /// Text keys; the number of the button that was chosen, or −1.
    virtual Task<int> Ask(std::string textKey, std::vector<std::string> buttonKeys) = 0;
};

/// Shows the template "SystemDialog".
class ShownDialogs final : public SystemDialogs {
public:
    ShownDialogs(World& world, Templates& templates, Container& services)
        : _world(world), _templates(templates), _services(services) {}
    Task<int> Ask(std::string textKey, std::vector<std::string> buttonKeys) override;

private:
    World& _world;
    Templates& _templates;
    Container& _services;
};
