#include "server/Call.h"

#include "server/Leagues.h"
#include "server/Letters.h"

namespace Server {
namespace {
constexpr size_t LongestText = 200, LongestList = 300;
constexpr int DeepestLevel = 8;

bool IsMeasured(const Json& value, int depth = 0) {
    if (depth > DeepestLevel || value.Size() > LongestList) return false;
    if (value.IsNumber()) return std::isfinite(value.AsDouble());
    if (value.IsText()) return LetterCount(value.AsText()) <= LongestText;
    for (const Json& item : value.Items())
        if (!IsMeasured(item, depth + 1)) return false;
    for (const JsonMember& member : value.Members())
        if (!IsMeasured(member.value, depth + 1)) return false;
    return true;
}

bool IsLike(const Json& value, const Json& form) {
    return value.IsText() == form.IsText() && value.IsBool() == form.IsBool() && value.IsList() == form.IsList() &&
           value.IsObject() == form.IsObject() && !value.IsNull();
}
}  // namespace

ServerCall::ServerCall(ServerSave& save, Account& caller, const Json& payload, int64_t nowMs)
    : save(save), caller(caller), pilots(save.seed), nowMs(nowMs), now(nowMs / 1000), _payload(payload) {}

bool ServerCall::IsSound() const { return _payload.IsObject() && IsMeasured(_payload); }

void ServerCall::Fill(void* wish, VisitRecord visit, const std::string& form) const {
    const Json fields = Json::Parse(form);
    for (const JsonMember& field : fields.Members())
        if (!field.value.IsNull() && !IsLike(_payload[field.key], field.value)) throw Refusal{};
    Problems problems;
    ReadJson(_payload, wish, visit, &problems);
    if (!problems.empty()) throw Refusal{};
}

std::string AnswerOf(ServerCode code, const std::string& data) {
    return Format(R"({"code":{0},"message":"{1}","data":)", {int(code), NameOf(code)}) + data + "}";
}

bool RunProcedure(std::string_view name, ServerCall& call, std::string& answer) {
    static constexpr Procedures (*all[])(){AccountProcedures, ArenaProcedures,  BoardProcedures,
                                           BossProcedures,    GuildProcedures,  LeagueProcedures,
                                           LetterProcedures,  MemberProcedures, TreeProcedures};
    try {
        if (!call.IsSound()) throw Refusal{};
        TendGuilds(call);
        EndEvents(call);
        EndBossDay(call);
        BringLetters(call);
        for (const auto& procedures : all)
            for (const Procedure& procedure : procedures())
                if (procedure.name == name) return answer = AnswerOf(ServerCode::Ok, procedure.run(call)), true;
        throw Refusal{ServerCode::NotImplemented};
    } catch (const Refusal& refusal) {
        answer = AnswerOf(refusal.code, refusal.data);
    } catch (const std::exception&) {
        LogCurrentError(Format("[Server] {0}", {name}));
        answer = AnswerOf(ServerCode::InternalServerError);
    }
    return false;
}
}  // namespace Server
