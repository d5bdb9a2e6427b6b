#include "social/mailbox/Mailbox.h"

#include "app/AppInfo.h"
#include "backend/connection/Connection.h"
#include "persistence/Migrations.h"
#include "persistence/records/Social.h"
#include "persistence/SaveCommands.h"

namespace {
/// For a tap: a server in trouble is asked again, silence ends it.
template <class F>
std::invoke_result_t<F&> AskThrice(F ask) {
    auto reply = co_await ask();
    for (int tries = 1; tries < 3 && int(reply.Code) / 100 == 5; tries++) {
        co_await RealSeconds(3);
        reply = co_await ask();
    }
    co_return reply;
}

int PriorityOf(const MailboxMessage& message) {
    return message.IsUnread() ? 0 : message.MessageState == MessageStates::Read ? 1 : message.IsClaimed() ? 2 : 3;
}

void Put(const MessageAttachmentDto& attachment, MailboxMessageDetails& to) {
    to.HasAttachments = true;
    if (attachment.type != "rewardData") return;
    try {
        const auto reward = ReadRecord<MessageAttachmentDto::Reward>(attachment.data);
        to.Rewards.emplace_back(reward.rewardType, reward.rewardId, reward.amount);
    } catch (const DataError&) {
        to.IsFromNewerGame = true;
    }
}
}  // namespace

void MailboxService::Initialize() {
    _tasks.Run(_server.Retry(3, [this] { return RequestMailbox(); }));
}

std::vector<MailboxMessage> MailboxService::GetMailbox() const {
    std::vector<MailboxMessage> all = _local.GetMailbox();
    const size_t own = all.size();
    for (const MailboxMessage& message : _remote) {
        const auto isIt = [&](const MailboxMessage& other) { return other.MessageId == message.MessageId; };
        if (std::none_of(all.begin(), all.begin() + long(own), isIt)) all.push_back(message);
    }
    std::stable_sort(all.begin(), all.end(), [](const MailboxMessage& a, const MailboxMessage& b) {
        return std::pair(PriorityOf(a), -a.CreatedTime) < std::pair(PriorityOf(b), -b.CreatedTime);
    });
    return all;
}
std::optional<MailboxMessage> MailboxService::Find(std::string_view id) const {
    for (MailboxMessage& message : GetMailbox())
        if (message.MessageId == id) return std::move(message);
    return {};
}
bool MailboxService::HasUnclaimedMessages() const {
    const std::vector<MailboxMessage> all = GetMailbox();
    return std::any_of(all.begin(), all.end(), [](const MailboxMessage& message) { return !message.IsClaimed(); });
}

bool MailboxService::CanOpen(const MailboxMessage& message) {
    try {
        return AppVersion::Parse(AppInfo::Version) >= AppVersion::Parse(message.MinVersion);
    } catch (const DataError&) {
        return true;  // it asks for nothing
    }
}
bool MailboxService::CanClaim(const MailboxMessageDetails& message) const {
    return !message.IsFromNewerGame && _rewards.CanGiveAll(message.Rewards);
}

// ---- the server's

MailboxMessage* MailboxService::FindRemote(std::string_view id) {
    for (MailboxMessage& message : _remote)
        if (message.MessageId == id) return &message;
    return nullptr;
}

/// One whose rewards did not reach the player can still be claimed.
std::string MailboxService::StateOf(const std::string& id, const std::string& told) const {
    return told == MessageStates::Claimed && IsAskedFor(id) ? MessageStates::Read : told;
}
bool MailboxService::IsAskedFor(const std::string& id) const {
    const auto& ids = _save.Get<MailboxSave>().AskedFor;
    return std::find(ids.begin(), ids.end(), id) != ids.end();
}
void MailboxService::SetAskedFor(const std::string& id, bool isAskedFor) {
    if (IsAskedFor(id) == isAskedFor) return;
    _save.Change<MailboxSave>([&](auto& save) {
        std::erase(save.AskedFor, id);
        if (isAskedFor) save.AskedFor.push_back(id);
    });
}

void MailboxService::SetRemoteState(const std::string& id, const char* state) {
    if (MailboxMessage* message = FindRemote(id)) message->MessageState = state;
    if (MailboxMessageDetails* message = _opened.Find(id)) message->MessageState = state;
    _events.OnMailboxMessagesUpdated.Raise();
}
void MailboxService::Forget(const std::string& id) {
    std::erase_if(_remote, [&](const MailboxMessage& message) { return message.MessageId == id; });
    _opened.Remove(id);
    _events.OnMailboxMessagesUpdated.Raise();
}

Task<Response<MailboxDto>> MailboxService::RequestMailbox() {
    const auto reply = co_await _server.Call<MailboxDto>("get_mailbox_messages");
    if (!reply.IsOk()) co_return reply;
    _remote.clear();
    _opened.Clear();
    for (const MailboxMessageDto& told : reply.Data.mailbox)
        _remote.push_back({told.messageId, told.subject.ToText(), told.createdTime,
                           StateOf(told.messageId, told.messageState), told.minVersion});
    _events.OnMailboxMessagesUpdated.Raise();
    co_return reply;
}

Task<OpenedMessage> MailboxService::RequestReadMailboxMessage(std::string id) {
    if (_local.GetMessage(id)) {
        _local.ReadMessage(id);
        co_return OpenedMessage{ResponseCode::OK, *_local.GetMessage(id)};
    }
    if (const MailboxMessageDetails* opened = _opened.Find(id)) co_return OpenedMessage{ResponseCode::OK, *opened};
    const auto reply = co_await AskThrice([&] {
        return _server.Call<DetailedMessageDto>("read_mailbox_message", {{"messageId", id}});
    });
    if (reply.Code == ResponseCode::NotFound) Forget(id);
    if (!reply.IsOk()) co_return OpenedMessage{reply.Code, {}};
    const DetailedMessageDto& told = reply.Data;
    MailboxMessageDetails message{{id, told.subject.ToText(), told.createdTime, StateOf(id, told.messageState), {}},
                                  told.body.ToText()};
    for (const MessageAttachmentDto& attachment : told.attachments) Put(attachment, message);
    _opened[id] = message;
    SetRemoteState(id, message.MessageState.c_str());
    co_return OpenedMessage{ResponseCode::OK, std::move(message)};
}

/// It is noted on disk before the server is asked: if the game ends between its yes and the next write, the rewards can
/// still be had.
Task<Response<>> MailboxService::ClaimFromServer(std::string id) {
    const bool wasAskedFor = IsAskedFor(id);
    SetAskedFor(id, true);
    if (!wasAskedFor && !co_await _save.SaveSafely()) {  // a full disk, which the game tells itself: the letter waits
        SetAskedFor(id, false);
        co_return Response<>{ResponseCode::Cancelled};
    }
    auto reply = co_await AskThrice([&] { return _server.Call("claim_mailbox_message", {{"messageId", id}}); });
    if (reply.Code == ResponseCode::RewardAlreadyClaimed && wasAskedFor) reply.Code = ResponseCode::OK;
    if (reply.IsOk() || !reply.IsAnswered()) co_return reply;
    SetAskedFor(id, false);
    if (reply.Code == ResponseCode::RewardAlreadyClaimed) SetRemoteState(id, MessageStates::Claimed);
    if (reply.Code == ResponseCode::NotFound) Forget(id);
    co_return reply;
}

Task<ClaimedMessage> MailboxService::RequestClaimMailboxMessage(MailboxMessageDetails message) {
    const std::string& id = message.MessageId;
    const auto known = Find(id);
    if (!known || known->IsClaimed() || !CanClaim(message)) co_return ClaimedMessage{ResponseCode::Cancelled, {}};
    const bool isLocal = _local.GetMessage(id).has_value();
    if (!isLocal) {
        const Response<> reply = co_await ClaimFromServer(id);
        if (!reply.IsOk()) co_return ClaimedMessage{reply.Code, {}};
    }
    // all of this reaches the disk together
    MailboxRewards rewards{_rewards.GiveAll(message.Rewards)};
    if (isLocal) {
        _local.ClaimMessage(id);
    } else {
        SetAskedFor(id, false);
        SetRemoteState(id, MessageStates::Claimed);
    }
    co_return ClaimedMessage{ResponseCode::OK, std::move(rewards)};
}

void InstallMailbox(Container& container) { container.Bind<MailboxService>(); }
