#pragma once
#include "server/Guilds.h"

namespace Server {
/// What pilots say by themselves, one line each and day, at the end of a flight. It follows from seed and clock; who
/// speaks and when comes at once, the words only by WordsOf.
void AddSmallTalk(const ServerCall& call, const Guild& guild, int64_t from, std::vector<MessageSave>& to);
/// As JSON. Every number in them was true at that moment, and stood on a board.
std::string WordsOf(const ServerCall& call, const Guild& guild, const MessageSave& line);
/// One of the lines for an occasion, as JSON; the same for the same number.
std::string LineFor(std::string_view occasion, uint64_t number, const std::string& value = {});

// What somebody else's deed makes them say. It is kept, and heard when its time has come.
void Greet(const ServerCall& call, const Guild& guild, GuildSave& kept, const std::string& newcomer);
void Celebrate(const ServerCall& call, const Guild& guild, GuildSave& kept, const std::string& upgradeId);
/// Most lines get an answer, those with words that nobody should use never.
void Answer(const ServerCall& call, const Guild& guild, GuildSave& kept, std::string_view words);
/// True if something was said now.
bool SayWhatIsDue(const ServerCall& call, GuildSave& kept);
}  // namespace Server
