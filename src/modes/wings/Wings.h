#pragma once
#include <string>
#include <vector>

class ICommandApplier;
class Save;
class ShipStatService;

/// The ships that fly beside the player's own in a Wing Raid. They are saved with each choice.
class WingLineUp {
public:
    static constexpr size_t Places = 2;
    WingLineUp(ICommandApplier& save, ShipStatService& ships) : _save(save), _ships(ships) {}
    /// In the order of their places. The ship that the player flies himself is none of them.
    std::vector<std::string> GetWingmates() const;
    static std::vector<std::string> GetWingmates(const Save& save);
    /// Takes a ship along, or leaves it at home. The key of a text that says why not, or null.
    const char* Toggle(const std::string& shipId);

private:
    ICommandApplier& _save;
    ShipStatService& _ships;
};
