#include "server/LocalGameServer.h"

#include "server/Accounts.h"

using namespace Server;

namespace {
constexpr double Patience = 10;  // seconds until a connection gives a call up
}

LocalGameServer::LocalGameServer(ServiceControl& control, Random& random)
    : _control(control), _random(random), _file(control.AccountFolder() + "/server.json") {
    control.AddWords("server", [this](std::string_view words) { return Steer(words); });
    _deletion = control.userDeleted.Subscribe([this](const std::string& identity) {
        if (_file.Read()["accounts"].Size() == 0) return;
        _file.ChangeForGood([&](Json& file) {
            std::erase_if(file.Find("accounts")->Items(),
                          [&](const Json& account) { return account["identity"].AsText() == identity; });
        });
    });
}

bool LocalGameServer::Steer(std::string_view words) {
    const auto word = [&] {
        words = Trim(words);
        const std::string_view first = words.substr(0, words.find(' '));
        words.remove_prefix(first.size());
        return first;
    };
    const std::string_view verb = word(), name = word(), rest = Trim(words);
    if (verb == "cut") {
        cut.Raise();
    } else if (const auto seconds = ParseInt(name.starts_with('+') ? name.substr(1) : name);
               verb == "clock" && seconds) {
        _clockMoved += *seconds * 1000;
        return true;
    } else if (verb == "silent" && !name.empty()) {
        _control.Steer(Format("server.{0} next {1} silent", {name, rest.empty() ? "1" : rest}));
    } else if ((verb == "answer" || verb == "data") && !rest.empty()) {
        _control.Steer(Format("server.{0} next {1} {2}", {name, verb, rest}));
    } else {
        throw std::invalid_argument("the server knows silent, answer, data, cut and clock");
    }
    return false;
}

int64_t LocalGameServer::Now() const { return _control.GetClock().UtcMilliseconds() + _clockMoved; }

Task<ServerLogin> LocalGameServer::LogIn(std::string identity) {
    co_await _control.Travel("server", "login");
    if (identity.empty()) throw ServiceError("server: nobody can log in without an identity");
    ServerLogin login;
    _file.ChangeSwiftly([&](Json& file) {
        auto save = ReadRecord<ServerSave>(file);
        const size_t before = save.accounts.size();
        login.userId = OpenAccount(save, identity, _random, Now() / 1000).profile.userId;
        login.isNew = save.accounts.size() > before;
        if (login.isNew) file = Json::Parse(ToJson(save));
        return login.isNew;
    });
    _userId = login.userId;
    co_return login;
}

Task<std::string> LocalGameServer::Call(std::string procedure, std::string payload) {
    const std::string userId = _userId;  // whoever logs in meanwhile has not called
    const std::string words = co_await _control.Travel("server", procedure);
    if (words == "silent") {
        co_await RealSeconds(Patience);
        throw ServiceError("server: no answer");
    }
    if (words.starts_with("answer ")) co_return AnswerOf(ServerCode(ParseInt(words.substr(7)).value_or(0)));
    if (words.starts_with("data ")) co_return Files::Read(words.substr(5)).value();
    co_return Answer(userId, procedure, payload);
}

std::string LocalGameServer::Answer(const std::string& userId, const std::string& procedure,
                                    const std::string& payload) {
    std::string answer;
    _file.ChangeSwiftly([&](Json& file) {
        auto save = ReadRecord<ServerSave>(file);
        Account* caller = save.Find(userId);
        if (!caller) throw ServiceError("server: nobody is logged in");
        Json sent;
        try {
            sent = Json::Parse(payload);
        } catch (const DataError&) {
            answer = AnswerOf(ServerCode::BadRequest);
            return false;
        }
        ServerCall call(save, *caller, sent, Now());
        if (!RunProcedure(procedure, call, answer)) return false;
        Json after = Json::Parse(ToJson(save));
        if (after == file) return false;
        file = std::move(after);
        return true;
    });
    return answer;
}

Task<int> LocalGameServer::Ping() {
    const double start = _control.GetClock().RealTime();
    try {
        co_await _control.Travel("server.ping");  // asked every second: it takes no orders that are meant for calls
    } catch (const ServiceError&) {
        co_return -1;
    }
    co_return int((_control.GetClock().RealTime() - start) * 1000);
}

// ---- the socket

LocalGameSocket::LocalGameSocket(LocalGameServer& server, ServiceControl& control) : _control(control) {
    _subscriptions += server.cut.Subscribe([this] { Close(); });
    _subscriptions += control.offlineChanged.Subscribe([this](bool offline) {
        if (offline) Close();
    });
}

void LocalGameSocket::Close() {
    if (std::exchange(_state, State::Closed) != State::Closed) closed.Raise();
}

Task<> LocalGameSocket::Connect() {
    _state = State::Connecting;
    try {
        co_await _control.Travel("server.socket");
    } catch (...) {
        _state = State::Closed;
        throw;
    }
    if (_state != State::Connecting) throw ServiceError("server: the socket was closed");
    _state = State::Connected;
}

Task<> LocalGameSocket::Travel() {
    co_await _control.Travel("server.socket");
    if (!IsConnected()) throw ServiceError("server: the socket is closed");
}

Task<> LocalGameSocket::SetStatus(std::string) { co_await Travel(); }

Task<std::string> LocalGameSocket::Join(std::string) {
    co_await Travel();
    throw ServiceError("server: there is no such channel");
}
Task<> LocalGameSocket::Leave(std::string) { co_await Travel(); }
Task<ChannelMessage> LocalGameSocket::Write(std::string, std::string) {
    co_await Travel();
    throw ServiceError("server: there is no such channel");
}
Task<std::vector<ChannelMessage>> LocalGameSocket::List(std::string, int) {
    co_await Travel();
    throw ServiceError("server: there is no such channel");
}

void InstallGameServer(Container& container) {
    container.Bind<LocalGameServer>().As<IGameServerClient>();
    container.Bind<LocalGameSocket>().As<IGameSocket>();
}
