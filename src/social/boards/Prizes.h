#pragma once
#include "app/config/ConfigReference.h"
#include "backend/boards/Leaderboards.h"
#include "economy/rewards/Rewards.h"
#include "ui/popups/PopupName.h"
#include "ui/popups/PopupParameters.h"

class LocalMailboxService;
class ITimeProvider;
struct LeaderboardPendingReward;
struct LeaderboardRewardEntry;

// Boards that end with an event pay by letter: what each place brings, and how it reaches the player.

/// What some places of a board bring.
struct RewardTier {
    int rotation_id = 0, interval_min = 0, interval_max = 0;
    std::vector<RewardData> reward;
    std::string style_tag;  // gold, silver, bronze, standard
    FIELDS(rotation_id, interval_min, interval_max, reward, style_tag)
};
/// The prizes of all boards: LeaderboardRewardConfig_*.
class LeaderboardRewardConfig {
public:
    void Load();
    /// The first that the place lies in; null where there is none.
    const RewardTier* GetTier(const std::string& leaderboardId, int rotationId, int place) const;
    /// From the first place on.
    std::vector<RewardTier> GetRotation(const std::string& leaderboardId, int rotationId) const;
    /// What the player calls the board.
    static std::string GetEventName(std::string_view leaderboardId);

private:
    OrderedMap<std::string, std::vector<RewardTier>> _tiers;
};

/// Boards whose end the player has seen coming, until they are paid.
class LeaderboardRepository {
public:
    explicit LeaderboardRepository(ICommandApplier& save) : _save(save) {}
    /// Each once. The time is in Unix seconds.
    void RegisterForResult(const std::string& resultId, int64_t endTime);
    void RemoveResult(const std::string& resultId);
    std::vector<LeaderboardRewardEntry> GetPotentialEntries(int64_t now) const;
    void AddPendingReward(const LeaderboardPendingReward& reward);
    std::vector<LeaderboardPendingReward> GetPendingRewards() const;
    /// Its letter is written. The last ten stay known.
    void SetPaid(const LeaderboardPendingReward& reward);
    bool IsHistoryReward(const std::string& leaderboardId, int eventId) const;

private:
    ICommandApplier& _save;
};

/// At each start of a menu: asks how the boards have ended, and writes the letters with their prizes. The server forgets
/// a result only when its letter is safe on disk.
class LeaderboardRewardService {
public:
    LeaderboardRewardService(LeaderboardRepository& repository, ConfigReference<LeaderboardRewardConfig>& prizes,
                             Leaderboards& boards, LocalMailboxService& letters, ITimeProvider& time,
                             ICommandApplier& save)
        : _repository(repository), _prizes(prizes), _boards(boards), _letters(letters), _time(time), _save(save) {}
    void Initialize() { _fetch = FetchRewards(); }
    void Dispose() { _fetch = {}; }

private:
    Task<> FetchRewards();
    void WriteLetters();
    LeaderboardRepository& _repository;
    ConfigReference<LeaderboardRewardConfig>& _prizes;
    Leaderboards& _boards;
    LocalMailboxService& _letters;
    ITimeProvider& _time;
    ICommandApplier& _save;
    Task<> _fetch;
};

/// Opens the list of a board's prizes. Each event has a name of its own for it.
struct BoardPrizesParameters : PopupParameters {
    BoardPrizesParameters(PopupName name, LeaderboardInfo info) : Name(name), Info(std::move(info)) {}
    PopupName Name;
    LeaderboardInfo Info;
};
