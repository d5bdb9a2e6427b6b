#pragma once
#include "economy/rewards/Rarity.h"
#include "engine/core/Fields.h"
#include "engine/core/Stream.h"

class Container;
enum class StatType : int;

// What earlier travellers left behind. Every artifact exists from the first start; level 0 means that the player has
// not found it yet. Each level brings stats for every ship, and costs pieces of that artifact.

/// One row of an artifact's table: what holds at a level, and what it took to get there.
struct ArtifactLevel {
    OrderedMap<StatType, double> BaseStats, SpecialStats;
    OrderedMap<std::string, double> Prices;  // the first names the artifact's pieces
};

class Artifact {
public:
    using Levels = std::vector<ArtifactLevel>;
    Artifact(std::string key, ::Rarity rarity, std::shared_ptr<const Levels> levels)
        : Key(std::move(key)), Rarity(rarity), _levels(std::move(levels)) {}

    std::string Key;
    ::Rarity Rarity;

    int Level() const { return _level; }
    int MaxLevel() const { return int(_levels->size()) - 1; }
    bool IsUnlocked() const { return _level > 0; }
    bool IsLocked() const { return _level == 0; }
    bool IsAtMaxLevel() const { return _level >= MaxLevel(); }
    /// The price of the next level; of the last one at the end.
    const OrderedMap<std::string, double>& GetUpgradeCost() const { return At(_level + 1).Prices; }
    /// The currency of its pieces.
    const std::string& UpgradeCurrencyType() const;
    const OrderedMap<StatType, double>& GetBaseStats() const { return At(_level).BaseStats; }
    const OrderedMap<StatType, double>& GetSpecialStats() const { return At(_level).SpecialStats; }
    const OrderedMap<StatType, double>& GetNextLevelBaseStats() const { return At(_level + 1).BaseStats; }
    const OrderedMap<StatType, double>& GetNextLevelSpecialStats() const { return At(_level + 1).SpecialStats; }
    /// At most the highest, at least 0.
    void SetLevel(int level) { _level = std::clamp(level, 0, MaxLevel()); }

private:
    const ArtifactLevel& At(int level) const { return (*_levels)[size_t(std::min(level, MaxLevel()))]; }
    std::shared_ptr<const Levels> _levels;
    int _level = 0;
};

std::vector<Artifact> LoadArtifacts();

class IArtifactEvents {
public:
    /// With the artifact's key, after every change of its level.
    Subject<std::string> OnArtifactUpgraded;
};

class IArtifactService {
public:
    virtual ~IArtifactService() = default;
    /// All of them, also those not found yet.
    virtual const std::vector<Artifact>& GetArtifacts() const = 0;
    /// Throws std::out_of_range for a key that no artifact has, as do the others that take one.
    virtual const Artifact& GetArtifact(std::string_view key) const = 0;
    /// Pays for one level more. False, and nothing has changed, when that is too dear or there is none.
    virtual bool BuyUpgrade(const std::string& key) = 0;
    /// One level more, as a prize.
    virtual void UpgradeArtifact(const Artifact& artifact) = 0;
    /// Level 1 for one that was not found yet; one that the player has keeps its level.
    virtual void AddArtifact(const std::string& key) = 0;
    /// The sum over all artifacts.
    virtual double GetStatBonus(StatType type) const = 0;
    /// Also open for who found an artifact, or a piece of one, before its time.
    virtual bool IsFeatureUnlocked() const = 0;
    virtual bool CanUpgradeAnyArtifact() const = 0;
    /// How many pieces one duplicate is worth.
    virtual double GetReplacementAmount(const std::string& key) const = 0;
    /// A copy at this level, to show what another player has. The level may be any number that a profile holds. None,
    /// with a line in the log, for an unknown key.
    virtual std::optional<Artifact> CreateArtifactInstance(std::string_view key, double level) const = 0;
};

/// Names and pictures: assets/config/ArtifactViewConfig.json.
struct ArtifactViewData {
    std::string NameKey, DescriptionKey, Sprite, InactiveSprite;
    std::string GetName() const;
    std::string GetDescription() const;
    FIELDS(NameKey, DescriptionKey, Sprite, InactiveSprite)
};
struct ArtifactViewConfig {
    OrderedMap<std::string, ArtifactViewData> Artifacts;
    FIELDS(Artifacts)
    /// Throws std::out_of_range for a key without one.
    const ArtifactViewData& GetViewData(std::string_view key) const;
};

void InstallArtifacts(Container& container);
