#pragma once
#include "server/Save.h"

namespace Server {
/// A day in the plain player's life. The other pilots live it, too, each at his own pace.
struct RoadRow {
    double day = 0, damage = 0, defence = 0, health = 0, critical_chance = 0, critical_damage = 0, life_steal = 0,
           resource_income = 0;
    int cores = 0, hard_cores = 0;
    std::string gear;  // its rarity
    int slot_level = 0, ship_rarity = 0, ship_level = 0;
    FIELDS(day, damage, defence, health, critical_chance, critical_damage, life_steal, resource_income, cores,
           hard_cores, gear, slot_level, ship_rarity, ship_level)
};

/// There are 300 places for pilots; one after another holds each of them.
struct PilotId {
    int place = 0;
    int64_t turn = 0;
    std::string ToText() const;
    static std::optional<PilotId> FromText(std::string_view text);
    bool operator==(const PilotId&) const = default;
};

/// All is told as of the last moment at which he played.
struct Pilot {
    PilotId id;
    int64_t first = 0, last = 0, seen = 0;  // Unix seconds; `last` is the end of his life
    bool isOnline = false;
    double road = 0;  // days of the plain player's life
    RoadRow ship;
    double power = 0;
};

/// The people around the players. Whoever they are, when they play and how strong they are follows from the seed and
/// the time, so nothing runs in the background, and the clock may be moved forwards and back.
class Pilots {
public:
    static constexpr int Places = 300;
    explicit Pilots(uint64_t seed) : _seed(seed) {}

    /// How long each pilot of this place stays, in seconds.
    static int64_t LifeOf(int place);
    /// Whoever holds this place then.
    PilotId At(int place, int64_t now) const;
    /// As he is then, or as he was at the end of his life.
    Pilot Find(PilotId id, int64_t now) const;
    std::vector<Pilot> All(int64_t now) const;
    std::string NameOf(PilotId id) const;
    /// The ship that he flies; its id is his picture, too.
    std::string ShipOf(const Pilot& pilot) const;
    Profile ProfileOf(const Pilot& pilot) const;
    /// Of his own day.
    int HourOf(PilotId id, int64_t at) const;
    /// What the plain player's ship is worth after so many days.
    static double PowerAfter(double days);
    /// When he had so many cores of normal or of hard planets.
    int64_t TimeOfCore(const Pilot& pilot, int cores, int RoadRow::*column) const;

    /// What is by chance but always the same: 0 up to 1, for each trait of a pilot and each `n`.
    enum class Trait {
        Birth,
        Pace,
        Zone,
        Play,
        Session,
        Ship,
        Weapon,
        Module,
        Artifact,
        Event,
        Boss,
        Gift,
        Guild,
        Talk
    };
    double Share(Trait trait, PilotId id, int64_t n = 0) const;

private:
    int64_t ZoneOf(PilotId id) const;
    bool FindLastPlay(Pilot& pilot, int64_t now) const;
    uint64_t _seed;
};
}  // namespace Server
