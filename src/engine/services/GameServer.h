#pragma once
#include "engine/services/ServiceControl.h"

struct ServerLogin {
    std::string userId;  // public: everybody may see it
    bool isNew = false;  // this login opened the account
};

/// The game's own server: accounts, boards, letters, guilds. Without an answer a call throws ServiceError and has
/// changed nothing; a refusal is an answer.
class IGameServerClient {
public:
    virtual ~IGameServerClient() = default;
    /// Opens an account for this identity if it has none. All calls are then made in its name.
    virtual Task<ServerLogin> LogIn(std::string identity) = 0;
    /// JSON in, {"code", "message", "data"} out: 200, or why not. Nobody has an answer before a login.
    virtual Task<std::string> Call(std::string procedure, std::string payload) = 0;
    /// Milliseconds there and back; −1 without an answer.
    virtual Task<int> Ping() = 0;
};

/// What arrives in a channel, as it was sent.
struct ChannelMessage {
    std::string channelId, messageId, senderId, username;
    int code = 0;
    std::string content;     // JSON
    std::string createTime;  // ISO 8601
};
struct ChannelPresence {
    std::string channelId, userId, username;
    bool hasJoined = true;  // false: left
};

/// The open line to the same server, for what arrives by itself. Calls throw ServiceError while it is closed.
class IGameSocket {
public:
    virtual ~IGameSocket() = default;
    virtual Task<> Connect() = 0;
    virtual void Close() = 0;
    virtual bool IsConnected() const = 0;
    virtual bool IsConnecting() const = 0;
    virtual Task<> SetStatus(std::string text) = 0;
    /// Answers the channel's id; only members of a guild hear its channel. `presence` then tells who is there.
    virtual Task<std::string> Join(std::string guildId) = 0;
    /// Nobody waits for an answer.
    virtual void Leave(const std::string& channelId) = 0;
    virtual Task<ChannelMessage> Write(std::string channelId, std::string content) = 0;
    /// The newest first.
    virtual Task<std::vector<ChannelMessage>> List(std::string channelId, int limit) = 0;

    Subject<ChannelMessage> received;
    Subject<ChannelPresence> presence;
    Subject<> closed;
};
