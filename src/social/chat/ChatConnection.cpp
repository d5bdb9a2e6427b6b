#include "social/chat/ChatConnection.h"

#include "backend/connection/Connection.h"
#include "engine/services/GameServer.h"
#include "persistence/DateTime.h"

namespace {
constexpr int Remembered = 100, ToldInAFrame = 20;
constexpr size_t MostKept = 500;
constexpr double Patience = 3;  // seconds, for a message on its way

Task<> Pass(double seconds) { co_await RealSeconds(seconds); }

/// What a player's program writes into a message.
struct TextMessage {
    int MessageType = 0;
    std::string Message;
    FIELDS(MessageType, Message)
};
/// Nothing for what only other versions understand.
std::optional<std::string> Decode(const std::string& content) {
    try {
        const Json json = Json::Parse(content);
        if (json["MessageType"].AsInt(-1) == 0) return json["Message"].AsText();
    } catch (const DataError&) {
    }
    return {};
}
}  // namespace

GuildChatConnection::GuildChatConnection(ConnectionService& server, IGameSocket& socket, std::string groupId)
    : _server(server), _socket(socket), _groupId(std::move(groupId)) {
    _heard += _socket.received.Subscribe([this](const ChannelMessage& message) {
        if (message.channelId != _channel || _channel.empty()) return;
        if (_news.size() == MostKept) _news.pop_front();
        _news.push_back(message);
    });
    _joining = StayJoined();
    _telling = TellNews();
}
GuildChatConnection::~GuildChatConnection() {
    if (!_channel.empty()) _socket.Leave(_channel);
}

bool GuildChatConnection::IsConnected() const {
    return _server.GetConnectionStatus() == ConnectionStatus::Connected && _socket.IsConnected();
}

Task<> GuildChatConnection::StayJoined() {
    for (int failed = 0;;) {
        co_await Until([this] { return IsConnected(); });
        try {
            _channel = co_await _socket.Join(_groupId);
            std::vector<ChannelMessage> past = co_await _socket.List(_channel, Remembered);
            past.resize(std::min(past.size(), size_t(Remembered)));
            // what has arrived meanwhile is newer
            _news.insert(_news.begin(), past.rbegin(), past.rend());
            _isLoaded = true;
            failed = 0;
            co_await Until([this] { return !IsConnected(); });
        } catch (const std::exception& error) {
            if (failed++ == 0) Log::Info(std::string("[Chat] not joined: ") + error.what());
        }
        _channel.clear();
        co_await RealSeconds(std::min(failed, 10));
    }
}

/// So many a frame that none of them is long.
Task<> GuildChatConnection::TellNews() {
    for (bool isPastTold = false;;) {
        co_await Until([&] { return _isLoaded && (!_news.empty() || !isPastTold); });
        for (int told = 0; told < ToldInAFrame && !_news.empty(); told++) {
            const ChannelMessage message = std::move(_news.front());
            _news.pop_front();
            Tell(message);
        }
        if (!_news.empty() || std::exchange(isPastTold, true)) continue;
        OnPersistenceLoaded.Raise();
    }
}

void GuildChatConnection::Tell(const ChannelMessage& message) {
    const auto isIt = [&](const ChatMessage& known) { return known.MessageId == message.messageId; };
    if (std::any_of(_history.rbegin(), _history.rend(), isIt)) return;
    Log::Info(Format("[Chat] a message of kind {0}, {1} letters", {message.code, message.content.size()}));
    ChatMessage told{message.messageId, message.senderId, std::string_view(message.username)};
    if (message.code > 0) {
        told.Type = SystemMessageType(message.code);
    } else if (const auto text = Decode(message.content)) {
        told.Message = std::string_view(*text);
    } else {
        return;
    }
    DateTime time;
    told.Timestamp = time.FromText(message.createTime) ? time.unixSeconds : _server.GetClock().UtcSeconds();
    if (_history.size() == MostKept) _history.pop_front();
    _history.push_back(told);
    OnMessageReceived.Raise(told);
}

Task<> GuildChatConnection::Write(std::string content) {
    co_await Until([this] { return IsConnected() && !_channel.empty(); });
    co_await _socket.Write(_channel, std::move(content));
}

Task<bool> GuildChatConnection::SendMessage(std::string text) {
    const Task<> writing = Write(ToJson(TextMessage{0, std::move(text)})), limit = Pass(Patience);
    co_await Until([&] { return !writing.IsRunning() || !limit.IsRunning(); });
    const bool isSent = writing.State() == TaskState::Done;
    if (!isSent) Log::Info("[Chat] a message was not sent");
    co_return isSent;
}
