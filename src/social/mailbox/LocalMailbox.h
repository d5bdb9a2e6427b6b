#pragma once
#include "economy/rewards/Rewards.h"

class ICommandApplier;
class ITimeProvider;

/// What became of a letter. A server may know other states.
namespace MessageStates {
inline constexpr const char *Unread = "unread",
                            *Read = "read",  // its rewards still lie in it
                                *Claimed = "claimed";
}  // namespace MessageStates

/// A letter as the list shows it.
struct MailboxMessage {
    std::string MessageId, Subject;
    int64_t CreatedTime = 0;  // Unix milliseconds
    std::string MessageState = MessageStates::Unread;
    std::string MinVersion;  // of the game, to open it
    bool IsUnread() const { return MessageState == MessageStates::Unread; }
    bool IsClaimed() const { return MessageState == MessageStates::Claimed; }
};
/// An opened one.
struct MailboxMessageDetails : MailboxMessage {
    std::string Body;
    std::vector<RewardData> Rewards;
    bool HasAttachments = false;   // rewards, or what only others understand
    bool IsFromNewerGame = false;  // it holds a reward that this one does not know
};

/// Heard by whatever shows the letters, or that there are some.
class MailboxEvents {
public:
    Subject<> OnMailboxMessagesUpdated;
};

/// Letters that the game itself writes to the player. They lie in his save, so they need no server, and a feature can
/// send one at any time, also while it starts:
///
///     _letters.WriteMessage("Arena_51", Texts::Get("…_TITLE"), Texts::Get("…_BODY"), rewards);
///     _letters.WriteRewardsLeft("BattlePass_13_r1", Texts::Get("BATTLE_PASS_TITLE"), rewards);
///
/// The id names what is sent. The same one again replaces that letter, which is then unread.
class LocalMailboxService {
public:
    LocalMailboxService(ICommandApplier& save, ITimeProvider& time, MailboxEvents& events)
        : _save(save), _time(time), _events(events) {}
    void WriteMessage(const std::string& id, std::string subject, std::string body,
                      const std::vector<RewardData>& rewards = {});
    /// Of something that is over, and that the player did not claim in time. Without rewards there is no letter.
    void WriteRewardsLeft(const std::string& id, const std::string& title, const std::vector<RewardData>& rewards);

    std::vector<MailboxMessage> GetMailbox() const;
    /// Nothing for an id that is not here.
    std::optional<MailboxMessageDetails> GetMessage(std::string_view id) const;
    /// Without rewards it is done with.
    void ReadMessage(const std::string& id);
    /// Whoever claims it gives the rewards in the same moment.
    void ClaimMessage(const std::string& id);

private:
    void SetState(const std::string& id, const char* state);
    /// Also drops what was claimed and is old.
    template <class F>
    void Change(F change);
    ICommandApplier& _save;
    ITimeProvider& _time;
    MailboxEvents& _events;
};
