#pragma once
#include "engine/core/Json.h"
#include "server/Pilots.h"

namespace Server {
/// What the server answers; the game tells these apart.
ENUM(ServerCode, Ok = 200, BadRequest = 400, Forbidden = 403, NotFound = 404, Conflict = 409, Gone = 410,
     InternalServerError = 500, NotImplemented = 501, LeaderMustSetAnotherLeader = 10001, UserAlreadyInGuild = 10002,
     GuildIsFull = 10003, RewardAlreadyClaimed = 10004, UpgradeAlreadyMaxed = 10005, MaxDonationsReached = 10006)

/// Ends a call: nothing of it remains.
struct Refusal {
    ServerCode code = ServerCode::BadRequest;
    std::string data = "null";  // JSON
};

/// One call that is being carried out. Whatever it changes in `save` is kept if it ends well.
class ServerCall {
public:
    ServerCall(ServerSave& save, Account& caller, const Json& payload, int64_t nowMs);
    ServerSave& save;
    Account& caller;
    const Pilots pilots;
    const int64_t nowMs, now;  // Unix time; `now` in seconds
    /// No number without end, no text or list without measure.
    bool IsSound() const;

    /// The payload as a record. Refused unless each field is there, of its type; optional ones may be absent.
    template <class T>
    T Read() const {
        T wish;
        Fill(&wish, VisitorOf<T>(), ToJson(wish));
        return wish;
    }

private:
    void Fill(void* wish, VisitRecord visit, const std::string& form) const;
    const Json& _payload;
};

/// One thing that can be asked. Returns the data of the answer, as JSON.
struct Procedure {
    const char* name;
    std::string (*run)(ServerCall& call);
};
using Procedures = std::span<const Procedure>;
Procedures AccountProcedures();
Procedures ArenaProcedures();
Procedures BoardProcedures();
Procedures BossProcedures();
Procedures GuildProcedures();
Procedures LeagueProcedures();
Procedures LetterProcedures();
Procedures MemberProcedures();
Procedures TreeProcedures();

/// The whole answer: {"code", "message", "data"}.
std::string AnswerOf(ServerCode code, const std::string& data = "null");
/// Finds and runs the procedure; returns false, with an answer, if it was refused.
bool RunProcedure(std::string_view name, ServerCall& call, std::string& answer);
}  // namespace Server
