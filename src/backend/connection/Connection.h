#pragma once
#include "backend/calls/Reply.h"

class Device;
class AuthenticationEvents;
class ICommandApplier;
class IGameServerClient;
class IGameSocket;
class IIdentityClient;

ENUM(ConnectionStatus, Disconnected, Connecting, Connected)

/// What a call tells the server: `{{"guildId", id}, {"open", true}}`.
struct Payload : Json {
    Payload(std::initializer_list<JsonMember> members = {}) : Json(Object(members)) {}
    explicit Payload(Json json) : Json(std::move(json)) {}
};

/// Keeps the player logged in at the game server, and asks it:
///
///     const auto reply = co_await _server.Call<GuildMembers>("get_guild_members", {{"guildId", id}});
///     if (reply.IsOk()) Show(reply.Data.guildMembers);
///
/// A call is answered within five seconds of real time, with NotConnected at worst, and never throws. Whoever ends
/// before his answer has changed nothing. When another player signs in, all that is under way is Cancelled.
class ConnectionService {
public:
    ConnectionService(IGameServerClient& client, IGameSocket& socket, IIdentityClient& identity,
                      AuthenticationEvents& authentication, ICommandApplier& save, Device& device, Clock& clock);
    void Initialize();
    void Dispose();

    template <class T = Nothing>
    Task<Response<T>> Call(std::string procedure, Payload payload = {}) {
        const Reply reply = co_await Ask(std::move(procedure), std::move(payload));
        Response<T> response;
        if (Read(reply, &response.Data, VisitorOf<T>(), LeastOf<T>()))
            response.Code = reply.code;
        else
            response.Data = {};
        co_return response;
    }
    /// The answer as it came.
    Task<Reply> Ask(std::string procedure, Payload payload);

    /// Asks up to so many times until the server has answered, be it with a refusal, with pauses of 3, 3, 3, 10 and
    /// then 30 seconds:
    ///
    ///     co_await _server.Retry(5, [this] { return _board.GetLeaderboard(); });
    template <class F>
    std::invoke_result_t<F&> Retry(int tries, F ask) {
        const int player = _player;
        for (int failed = 1;; failed++) {
            auto reply = co_await ask();
            if (reply.IsAnswered() || reply.Code == ResponseCode::Cancelled || failed >= tries) co_return reply;
            co_await RealSeconds(PauseAfter(failed));
            if (player == _player) continue;
            reply.Code = ResponseCode::Cancelled;
            co_return reply;
        }
    }

    /// The line that brings chat and news of the guild.
    ConnectionStatus GetConnectionStatus() const { return _status; }
    Subject<> OnConnectedToSocket;
    /// Empty without one.
    Task<std::string> GetLastGuildChatMessageId(std::string guildId);

    /// Another number for each player who signs in.
    int Player() const { return _player; }
    const Clock& GetClock() const { return _clock; }

private:
    void FollowPlayer();
    void EndSession();
    Task<> StayConnected();
    Task<std::string> Send(std::string procedure, std::string payload);
    Task<std::string> FindLastMessage(std::string guildId);
    template <class T>
    Task<std::optional<T>> InTime(Task<T> task);
    static bool Read(const Reply& reply, void* record, VisitRecord visit, double least);
    static double PauseAfter(int failedTries);

    IGameServerClient& _client;
    IGameSocket& _socket;
    IIdentityClient& _identity;
    AuthenticationEvents& _authentication;
    ICommandApplier& _save;
    Device& _device;
    Clock& _clock;
    std::string _identityId;
    int _player = 0;
    bool _isLoggedIn = false;
    ConnectionStatus _status = ConnectionStatus::Disconnected;
    Subscription _signIn;
    Task<> _connection;
};
