#pragma once
#include "backend/connection/Connection.h"

/// The last good answer to one question. It counts for so many seconds, if it tells of an event until that ends, and
/// for nobody but the player who asked.
template <class T>
class ReplyCache {
public:
    ReplyCache(ConnectionService& server, double seconds) : _server(server), _seconds(seconds) {}

    /// Null when there is none that counts.
    const T* Get() const {
        return _value && _player == _server.Player() && Now() <= _until && Utc() < _untilUtc ? &*_value : nullptr;
    }
    bool IsPresentAndExpired() const { return _value && !Get(); }
    void Put(T value) {
        double seconds = _seconds;
        if constexpr (requires { value.endTime; }) seconds = double(value.endTime) - Utc();
        _until = Now() + seconds;
        _untilUtc = Utc() + seconds;
        _player = _server.Player();
        _value = std::move(value);
    }
    void Clear() { _value.reset(); }

    /// The kept answer, or a call.
    Task<Response<T>> Ask(std::string procedure, Payload payload) {
        if (const T* kept = Get()) co_return Response<T>{ResponseCode::OK, *kept};
        const Response<T> reply = co_await _server.Call<T>(std::move(procedure), std::move(payload));
        if (reply.IsOk()) Put(reply.Data);
        co_return reply;
    }

private:
    // the device's clock can be turned back, and the program's own time stands still while the device sleeps
    double Now() const { return _server.GetClock().RealTime(); }
    double Utc() const { return double(_server.GetClock().UtcSeconds()); }
    ConnectionService& _server;
    double _seconds, _until = 0, _untilUtc = 0;
    int _player = 0;
    std::optional<T> _value;
};
