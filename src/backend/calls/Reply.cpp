#include "backend/calls/Reply.h"

namespace {
constexpr size_t Longest = 1 << 20, MostRows = 200;
constexpr int DeepestLevel = 32;
constexpr double Greatest = 9223372036854775808.0;  // 2^63: the boards' second scores count down from there

void CutLists(Json& value, int depth = 0) {
    if (depth > DeepestLevel) throw DataError("too many levels");
    if (value.IsList() && value.Size() > MostRows) value.Items().resize(MostRows);
    if (value.IsList())
        for (Json& item : value.Items()) CutLists(item, depth + 1);
    if (value.IsObject())
        for (JsonMember& member : value.Members()) CutLists(member.value, depth + 1);
}

/// Goes once more through what was read, and moves each number to the nearest that can be.
class Limits final : public Fields {
public:
    explicit Limits(double least) : _least(least) {}
    void OnInt(std::string_view, int64_t& value, int64_t, int64_t) override {
        value = std::max(value, int64_t(_least));
    }
    void OnDouble(std::string_view, double& value, bool) override {
        value = std::isnan(value) ? 0 : std::clamp(value, _least, Greatest);
    }
    void OnRecord(std::string_view, void* record, VisitRecord visit) override { visit(record, *this); }
    void OnList(std::string_view, void* list, const ListOps& ops) override {
        for (size_t i = 0; i < ops.size(list); i++) ops.item(list, i, *this);
    }
    void OnMap(std::string_view, void* map, const MapOps& ops) override {
        for (size_t i = 0; i < ops.size(map); i++) ops.value(map, i, *this);
    }
    void OnOptional(std::string_view, void* optional, const OptionalOps& ops) override {
        if (ops.has(optional)) ops.value(optional, *this);
    }
    void OnBool(std::string_view, bool&) override {}
    void OnUnsigned(std::string_view, uint64_t&, uint64_t) override {}
    void OnText(std::string_view, std::string&) override {}
    void OnEnum(std::string_view, int64_t&, const EnumTable*) override {}
    void OnKind(std::string_view, void*, const KindOps&) override {}

private:
    double _least;
};

/// What follows the place quotes the text.
DataError OnlyPlace(const DataError& error) {
    const std::string_view what = error.what();
    return DataError(std::string(what.substr(0, what.find(':'))));
}
}  // namespace

Reply ReadReply(std::string_view text) {
    if (text.size() > Longest) throw DataError("too long");
    try {
        Json json = Json::Parse(text);
        CutLists(json);
        const Json& code = json["code"];
        if (!code.IsWhole() || code.AsInt() <= 0 || code.AsInt() > INT32_MAX) throw DataError("code");
        return {ResponseCode(code.AsInt()), json["data"]};
    } catch (const DataError& error) {
        throw OnlyPlace(error);
    }
}

void ReadData(const Reply& reply, void* record, VisitRecord visit, double least) {
    // the first field is what was asked for. Absent is not empty: a guild's upgrades would go with "no guild"
    const Json fields = Json::Parse(WriteJson(record, visit));
    const bool isThere = fields.Size() == 0 || !reply.data[fields.Members()[0].key].IsNull();
    if (reply.code == ResponseCode::OK && !isThere) throw DataError("no data");
    if (!reply.data.IsObject()) return;
    try {
        ReadJson(reply.data, record, visit);
    } catch (const DataError& error) {
        throw OnlyPlace(error);
    }
    Limits limits(least);
    visit(record, limits);
}
