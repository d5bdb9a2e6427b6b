#include "server/Channels.h"

namespace Server {
namespace {
constexpr size_t KeptMessages = 200, LongestMessage = 200;
constexpr int64_t ToldFor = 14 * Day;  // how long one reads of pilots who came and went
constexpr int64_t NextComesAfter = 600;

/// A number for each pilot who says something in the same millisecond.
std::string IdOf(int64_t ms, int place = 999) {
    std::string digits = std::to_string(ms), suffix = std::to_string(1000 + place);
    return std::string(digits.size() < 13 ? 13 - digits.size() : 0, '0') + digits + suffix.substr(1);
}

MessageSave PilotSays(const ServerCall& call, PilotId pilot, Said what, int64_t when) {
    return {IdOf(when * 1000, pilot.place), pilot.ToText(), call.pilots.NameOf(pilot), int(what), "{}", when * 1000};
}
}  // namespace

const MessageSave& Say(const ServerCall& call, GuildSave& guild, int64_t when, const Member& who, Said what,
                       std::string content) {
    const int64_t last = guild.messages.empty() ? 0 : guild.messages.back().time;
    const int64_t time = std::max(when * 1000, last + 1);
    const std::string name = who.pilot ? call.pilots.NameOf(who.pilot->id) : who.account->profile.displayName;
    if (guild.messages.size() >= KeptMessages) guild.messages.erase(guild.messages.begin());
    return guild.messages.emplace_back(MessageSave{IdOf(time), who.userId, name, int(what), std::move(content), time});
}

const MessageSave& SayText(ServerCall& call, const std::string& guildId, const std::string& content) {
    const Guild guild = OwnGuild(call, guildId);
    Json text;
    try {
        text = Json::Parse(content);
    } catch (const DataError&) {
        throw Refusal{};
    }
    const std::string_view words = Trim(text["Message"].AsText());
    if (text["MessageType"].AsInt(-1) != 0 || words.empty() || LetterCount(words) > LongestMessage) throw Refusal{};
    return Say(call, KeepGuild(call, guild), call.now, *guild.Find(call.caller.profile.userId), Said::Text,
               Json::MakeObject({{"MessageType", 0}, {"Message", words}}).Dump());
}

std::vector<MessageSave> MessagesOf(const ServerCall& call, const Guild& guild) {
    std::vector<MessageSave> messages;
    for (const GuildSave& kept : call.save.guilds)
        if (kept.id == guild.id) messages = kept.messages;
    for (const Member& member : guild.members) {
        if (!member.pilot || member.since != member.pilot->first || call.now - member.since > ToldFor) continue;
        const PilotId next = member.pilot->id;  // he holds a place that another has left
        messages.push_back(PilotSays(call, {next.place, next.turn - 1}, Said::Left, member.since));
        if (call.now >= member.since + NextComesAfter)
            messages.push_back(PilotSays(call, next, Said::Joined, member.since + NextComesAfter));
    }
    std::sort(messages.begin(), messages.end(), [](auto& a, auto& b) { return a.id < b.id; });
    return messages;
}

OrderedMap<std::string, std::string> PresentIn(const ServerCall& call, const Guild& guild) {
    OrderedMap<std::string, std::string> present;
    for (const Member& member : guild.members)
        if (member.pilot && member.pilot->isOnline)
            present[member.userId] = call.pilots.NameOf(member.pilot->id);
        else if (member.account == &call.caller)
            present[member.userId] = member.account->profile.displayName;
    return present;
}
}  // namespace Server
