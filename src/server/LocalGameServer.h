#pragma once
#include "engine/services/GameServer.h"

namespace Server {
class ServerCall;
}

/// The game's own server, inside the game: all its state is one file of the account folder. A call is carried out,
/// written and answered in one moment, after its way there. For playtests:
///
///     service server silent get_time 2       the next two calls of this name get no answer, however long one waits
///     service server answer create_guild 409 the next one gets this code
///     service server data get_user_guilds F  the next one gets the text of this file
///     service server cut                     the socket closes
///     service server clock +90000            moves the server's clock, not the device's
class LocalGameServer final : public IGameServerClient {
public:
    LocalGameServer(ServiceControl& control, Random& random);
    Task<ServerLogin> LogIn(std::string identity) override;
    Task<std::string> Call(std::string procedure, std::string payload) override;
    Task<int> Ping() override;

    Subject<> cut;
    /// Throws ServiceError if nobody is logged in. What `deed` has changed is written if it returns true.
    void CarryOut(const std::string& userId, const std::string& payload,
                  const std::function<bool(Server::ServerCall& call)>& deed);
    const std::string& UserId() const { return _userId; }

private:
    bool Steer(std::string_view words);
    int64_t Now() const;
    ServiceControl& _control;
    Random& _random;
    ServiceFile _file;
    std::string _userId;
    int64_t _clockMoved = 0;  // milliseconds
    Subscription _deletion;
};

/// The line to it that stays open: once a second it tells what is new in the joined channels.
class LocalGameSocket final : public IGameSocket {
public:
    LocalGameSocket(LocalGameServer& server, ServiceControl& control);
    void Tick();
    Task<> Connect() override;
    void Close() override;
    bool IsConnected() const override { return _state == State::Connected; }
    bool IsConnecting() const override { return _state == State::Connecting; }
    Task<> SetStatus(std::string text) override;
    Task<std::string> Join(std::string guildId) override;
    void Leave(const std::string& channelId) override { _channels.Remove(channelId); }
    Task<ChannelMessage> Write(std::string channelId, std::string content) override;
    Task<std::vector<ChannelMessage>> List(std::string channelId, int limit) override;

private:
    enum class State { Closed, Connecting, Connected };
    struct Channel {
        std::string lastMessage;
        OrderedMap<std::string, std::string> present;  // names by id
    };
    /// Throws ServiceError if the line is closed before the answer.
    Task<> Travel();
    void CarryOut(const std::function<bool(Server::ServerCall& call)>& deed);
    LocalGameServer& _server;
    ServiceControl& _control;
    State _state = State::Closed;
    OrderedMap<std::string, Channel> _channels;  // by guild, whose id is the channel's, too
    double _nextNews = 0;
    Subscriptions _subscriptions;
};
