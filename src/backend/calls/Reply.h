#pragma once
#include "engine/core/Json.h"

/// What came of a call. The server's other numbers stay as they are: refusals that the game does not tell apart.
ENUM(ResponseCode, NotConnected = 0, OK = 200, Cancelled = 204, NotFound = 404, Conflict = 409,
     LeaderMustSetAnotherLeader = 10001, UserAlreadyInGuild, GuildIsFull, RewardAlreadyClaimed, UpgradeAlreadyMaxed,
     MaxDonationsReached)

/// The data of calls that only do something.
struct Nothing {
    NO_FIELDS
};

template <class T = Nothing>
struct Response {
    ResponseCode Code = ResponseCode::NotConnected;
    T Data{};
    /// Then the data is there, and its numbers and texts are sound.
    bool IsOk() const { return Code == ResponseCode::OK; }
    /// "There is no such thing" is an answer; silence is none, nor is a server in trouble.
    bool IsAnswered() const {
        return Code != ResponseCode::NotConnected && Code != ResponseCode::Cancelled && int(Code) / 100 != 5;
    }
};

/// An answer as it came.
struct Reply {
    ResponseCode code = ResponseCode::NotConnected;
    Json data;
};
/// Throws DataError, whose text tells the place but nothing of what stands there, for anything but a sound answer.
Reply ReadReply(std::string_view text);
/// The same for its data. Lists end after 200 rows; no number is endless, or below `least`.
void ReadData(const Reply& reply, void* record, VisitRecord visit, double least);

/// No record has numbers below 0, unless it says so: `static constexpr double Least = -1e6;`
template <class T>
constexpr double LeastOf() {
    if constexpr (requires { T::Least; })
        return T::Least;
    else
        return 0;
}
