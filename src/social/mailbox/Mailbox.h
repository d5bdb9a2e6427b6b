#pragma once
#include "backend/calls/Reply.h"
#include "backend/mailbox/MailboxRecords.h"
#include "social/mailbox/LocalMailbox.h"

class ConnectionService;

struct MailboxRewards {
    std::vector<RewardHandler> Given;  // for the claim popup
};
using OpenedMessage = Response<MailboxMessageDetails>;
using ClaimedMessage = Response<MailboxRewards>;

/// All letters of the player: those that the server keeps for him, and those that the game wrote.
class MailboxService {
public:
    MailboxService(ConnectionService& server, LocalMailboxService& local, MailboxEvents& events,
                   RewardGiverService& rewards, ICommandApplier& save)
        : _server(server), _local(local), _events(events), _rewards(rewards), _save(save) {}
    void Initialize();

    /// Unread ones first, then those with rewards left, then the rest; each time the newest first.
    std::vector<MailboxMessage> GetMailbox() const;
    /// Nothing once it is gone.
    std::optional<MailboxMessage> Find(std::string_view id) const;
    bool HasUnclaimedMessages() const;
    /// This version of the game is new enough for it.
    static bool CanOpen(const MailboxMessage& message);
    /// The game knows all that lies in it.
    bool CanClaim(const MailboxMessageDetails& message) const;

    /// Reads anew what the server has.
    Task<Response<MailboxDto>> RequestMailbox();
    /// Opens a letter. Of the server's, each is asked for once.
    Task<OpenedMessage> RequestReadMailboxMessage(std::string id);
    /// Gives the rewards of an opened letter: exactly once, whenever the game may end meanwhile.
    Task<ClaimedMessage> RequestClaimMailboxMessage(MailboxMessageDetails message);

private:
    MailboxMessage* FindRemote(std::string_view id);
    std::string StateOf(const std::string& id, const std::string& told) const;
    bool IsAskedFor(const std::string& id) const;
    void SetAskedFor(const std::string& id, bool isAskedFor);
    void SetRemoteState(const std::string& id, const char* state);
    void Forget(const std::string& id);
    Task<Response<>> ClaimFromServer(std::string id);

    ConnectionService& _server;
    LocalMailboxService& _local;
    MailboxEvents& _events;
    RewardGiverService& _rewards;
    ICommandApplier& _save;
    std::vector<MailboxMessage> _remote;
    OrderedMap<std::string, MailboxMessageDetails> _opened;  // of the server's
    Tasks _tasks;
};
