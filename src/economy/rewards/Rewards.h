#pragma once
#include "economy/wallet/CurrencyTypes.h"
#include "engine/core/Container.h"
#include "engine/core/Stream.h"

class ICommandApplier;
class Random;
struct RewardSave;

/// Tables may say "Currency", too.
ENUM(RewardType, Resource = 0, Item = 1, Chest = 2, Ship = 3, Artifact = 4, Currency = 0)

/// Anything that the game gives: so much of something.
struct RewardData {
    ::RewardType RewardType = ::RewardType::Resource;
    std::string RewardId;
    double Amount = 0;
    FIELDS(RewardType, RewardId, Amount)
    RewardData() = default;
    RewardData(::RewardType type, std::string id, double amount)
        : RewardType(type), RewardId(std::move(id)), Amount(amount) {}
    /// From the word of a table. One that names no kind is a DataError.
    RewardData(std::string_view type, std::string id, double amount)
        : RewardData(GetRewardType(type), std::move(id), amount) {}
    /// From the two cells of a table: a kind, and "Gems:20".
    RewardData(std::string_view type, const OrderedMap<std::string, double>& idAndAmount);
    explicit RewardData(const RewardSave& saved);
    RewardSave ToSave() const;
    static ::RewardType GetRewardType(std::string_view word);
    /// Amounts may differ by less than a hundredth.
    bool operator==(const RewardData& other) const;
    std::string ToText() const;
};

/// Adds it to what is there of the same thing.
void AddTo(std::vector<RewardData>& sum, const RewardData& reward);

/// What somebody could have won, shown locked.
struct PreviewReward {
    std::string SourceId;
    ::RewardData RewardData;
};
struct RewardChanceData {
    ::RewardData RewardData;
    double ProbabilityPercent = 0;
};
struct ReplacementRewardData {
    RewardData ClaimedReward, ReplacementReward;
};
/// From a table with the columns `claimed_reward` and `replacement_reward`. Where one has several, one of them is drawn.
std::vector<ReplacementRewardData> LoadReplacements(std::string_view table, Random& random);

/// One reward on its way to the player: Check asks whether there is such a thing, Generate draws what is in it, Give
/// makes it his, Animate shows it.
class IRewardGiverHandler {
public:
    virtual ~IRewardGiverHandler() = default;
    const ::RewardData& RewardData() const { return _reward; }
    virtual RewardType HandlerType() const = 0;
    /// Throws if the game has no such thing. Nothing changes.
    virtual void Check() const = 0;
    virtual void Generate() {}
    virtual void Give() = 0;
    /// Calls `onComplete` exactly once, also when there is nothing to show.
    virtual void Animate(std::function<void()> onComplete) = 0;
    /// What it turned into: prizes of a chest. Empty for what has no content.
    virtual std::vector<::RewardData> GetGeneratedRewardData() const { return {}; }
    /// One of a kind, and the player has it.
    virtual bool IsUniqueAndClaimed() const { return false; }
    /// Takes in another of the same kind and id; anything else is refused with a line in the log.
    virtual void Merge(IRewardGiverHandler& other);

protected:
    explicit IRewardGiverHandler(::RewardData reward) : _reward(std::move(reward)) {}
    /// What an own kind adds when two become one.
    virtual void Join(IRewardGiverHandler&) {}
    ::RewardData _reward;
};
using RewardHandler = std::shared_ptr<IRewardGiverHandler>;

class IRewardGiverHandlerFactory {
public:
    virtual ~IRewardGiverHandlerFactory() = default;
    /// Null, with a line in the log, for a kind that nobody gives.
    virtual RewardHandler Create(const RewardData& reward) = 0;
};
/// Each kind of reward has one maker; features bind theirs.
class IRewardMaker {
public:
    virtual ~IRewardMaker() = default;
    virtual RewardType Type() const = 0;
    virtual RewardHandler Make(const RewardData& reward) = 0;
};
class RewardGiverHandlerFactory : public IRewardGiverHandlerFactory {
public:
    explicit RewardGiverHandlerFactory(All<IRewardMaker> makers) : _makers(std::move(makers)) {}
    RewardHandler Create(const RewardData& reward) override;

private:
    All<IRewardMaker> _makers;
};

class RewardGiverService {
public:
    RewardGiverService(IRewardGiverHandlerFactory& factory, ICommandApplier& save) : _factory(factory), _save(save) {}
    RewardHandler GetRewardGiver(const RewardData& reward) { return _factory.Create(reward); }
    RewardHandler GetRewardGiverWithGenerate(const RewardData& reward);
    /// The prize, or what comes in its place: nobody wins a ship that he has.
    RewardData ReplaceOwned(RewardData prize, const std::vector<ReplacementRewardData>& replacements);
    /// There are such things, and some of each. For rewards that somebody else has made up.
    bool CanGiveAll(const std::vector<RewardData>& rewards);
    /// Generates and gives all, and has it written at once; hand the result to the claim popup. If there is no such
    /// thing as one of them, it throws and gives none.
    std::vector<RewardHandler> GiveAll(const std::vector<RewardData>& rewards);

private:
    IRewardGiverHandlerFactory& _factory;
    ICommandApplier& _save;
};

/// How rewards look. Each kind has one; features bind theirs.
class IRewardViewHandler {
public:
    virtual ~IRewardViewHandler() = default;
    virtual RewardType Type() const = 0;
    virtual std::string GetRewardIcon(const std::string& id) const = 0;
    virtual std::string GetBigRewardIcon(const std::string& id) const { return GetRewardIcon(id); }
    /// The name of a Rarity; empty for what has none.
    virtual std::string GetRewardRarity(const std::string&) const { return {}; }
    virtual std::string GetLocalizedRewardRarity(const std::string&) const { return {}; }
    virtual std::string GetLocalizedRewardName(const std::string& id) const = 0;
    virtual int GetRewardRarityLevel(const std::string&) const { return 0; }
    virtual int GetRewardTierLevel(const std::string&) const { return 0; }
    /// White pictures are tinted with it.
    virtual Colour GetRewardColour(const std::string&) const { return {}; }
    /// Opens the window that tells what may be in it, and how likely; null for what holds no surprise.
    virtual std::function<void()> GetChances(const std::string&) const { return {}; }
};
class RewardViewService {
public:
    explicit RewardViewService(All<IRewardViewHandler> views) : _views(std::move(views)) {}
    std::string GetRewardIcon(RewardType type, const std::string& id) const;
    std::string GetBigRewardIcon(RewardType type, const std::string& id) const;
    std::string GetRewardRarity(RewardType type, const std::string& id) const;
    std::string GetLocalizedRewardRarity(RewardType type, const std::string& id) const;
    std::string GetLocalizedRewardName(RewardType type, const std::string& id) const;
    /// For toasts: the rarity stands below the name.
    std::string GetLocalizedRewardNameWithRarity(RewardType type, const std::string& id) const;
    int GetRewardRarityLevel(RewardType type, const std::string& id) const;
    int GetRewardTierLevel(RewardType type, const std::string& id) const;
    Colour GetRewardColour(RewardType type, const std::string& id) const;
    std::function<void()> GetChances(RewardType type, const std::string& id) const;

private:
    const IRewardViewHandler* Find(RewardType type) const;
    All<IRewardViewHandler> _views;
};

/// The best first: ships, artifacts, items, chests, then resources from gems to ore.
struct RewardDataComparer {
    static int Compare(const RewardData& a, const RewardData& b);
};

void InstallRewards(Container& container);
