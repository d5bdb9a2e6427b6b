#pragma once
#include "economy/quests/Quests.h"

class ITimeProvider;
class Random;

/// Small things to do during the event, anywhere in the game; they pay Pickaxes. Some wait for a smaller one.
class DigEventQuestConfig : public IQuestConfigSource {
public:
    DigEventQuestConfig();
    const std::vector<QuestConfig>& GetAllQuestConfigs() const override { return _quests; }
    /// For one that the table has lost, another small one.
    const QuestConfig* GetQuestConfig(const std::string& configId) const override;
    /// The quest that must be collected before this one is shown; empty if there is none.
    std::string GetVisibilityDependency(const std::string& questId) const { return _blockedBy.Get(questId); }

private:
    std::vector<QuestConfig> _quests;
    OrderedMap<std::string, std::string> _blockedBy;
};

/// They count as long as the event runs, in fights as well: so it lives with the game.
class DigEventQuestService {
public:
    DigEventQuestService(DigEventQuestConfig& config, QuestCountersEvents& counters, QuestRepository& repository,
                         TaskFactory& tasks, RewardGiverService& rewards, ITimeProvider& time, Random& random)
        : _config(config),
          _counters(counters),
          _repository(repository),
          _tasks(tasks),
          _rewards(rewards),
          _time(time),
          _random(random) {}
    /// New ones: the event begins.
    void GenerateQuests();
    void LoadQuests();
    void Stop();

    /// In the order in which they are shown, those that are still hidden left out.
    std::vector<std::shared_ptr<Quest>> GetQuests() const;
    bool HasAnyQuestPending() const;
    /// Empty unless it is done and waits.
    std::vector<RewardHandler> Collect(Quest& quest);
    Subject<> OnQuestCollected;

private:
    QuestGroup& Renew();
    bool IsCollected(const std::string& configId) const;
    DigEventQuestConfig& _config;
    QuestCountersEvents& _counters;
    QuestRepository& _repository;
    TaskFactory& _tasks;
    RewardGiverService& _rewards;
    ITimeProvider& _time;
    Random& _random;
    Subscriptions _counting;
    std::unique_ptr<QuestGroup> _group;
};
