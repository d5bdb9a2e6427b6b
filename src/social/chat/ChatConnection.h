#pragma once
#include <deque>

#include "backend/calls/PlayerText.h"
#include "engine/core/Container.h"
#include "engine/core/Task.h"

class ConnectionService;
class IGameSocket;
struct ChannelMessage;

/// What a line of a channel tells.
ENUM(SystemMessageType, ChatMessage = 0, ChatUpdate, ChatRemove, JoinedGroup, AddedToGroup, LeftGroup, KickedFromGroup,
     PromotedInGroup, BannedInGroup, DemotedInGroup)

/// Something that a member has written, or that has happened to him.
struct ChatMessage {
    std::string MessageId, SenderId;
    PlayerText<40> UserName;
    int64_t Timestamp = 0;  // Unix seconds
    SystemMessageType Type = SystemMessageType::ChatMessage;
    PlayerText<200> Message;
};

/// The line to a guild's chat. It joins the channel as soon as the game is connected, and again whenever the connection
/// comes back; it tells each message once, those of the past first. With its end the channel is left.
class GuildChatConnection {
public:
    static constexpr int LongestMessage = 200;  // letters
    GuildChatConnection(ConnectionService& server, IGameSocket& socket, std::string groupId);
    ~GuildChatConnection();

    /// Of the last hours, the oldest first.
    const std::deque<ChatMessage>& GetHistory() const { return _history; }
    /// False if it did not get through within three seconds; then it never does.
    Task<bool> SendMessage(std::string text);

    Subject<ChatMessage> OnMessageReceived;
    /// What was written before has been told.
    Subject<> OnPersistenceLoaded;

private:
    bool IsConnected() const;
    Task<> StayJoined();
    Task<> TellNews();
    Task<> Write(std::string content);
    void Tell(const ChannelMessage& message);

    ConnectionService& _server;
    IGameSocket& _socket;
    const std::string _groupId;
    std::string _channel;  // empty while it is not joined
    bool _isLoaded = false;
    std::deque<ChannelMessage> _news;  // not told yet
    std::deque<ChatMessage> _history;
    Subscriptions _heard;
    Task<> _joining, _telling;
};
