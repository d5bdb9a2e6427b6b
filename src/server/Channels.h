#pragma once
#include "server/Guilds.h"

namespace Server {
/// What a line of a guild's channel tells. Each is said in the name of the one concerned.
enum class Said { Text = 0, Joined = 3, Accepted = 4, Left = 5, Removed = 6, LeadsNow = 7, LeadsNoMore = 9 };

/// Ids rise with time and never repeat.
const MessageSave& Say(const ServerCall& call, GuildSave& guild, int64_t when, const Member& who, Said what,
                       std::string content = "{}");
/// A player's own words: {"MessageType": 0, "Message": …}.
const MessageSave& SayText(ServerCall& call, const std::string& guildId, const std::string& content);
/// They rise with time; a pilot's number tells apart who speaks in the same moment.
std::string MessageIdOf(int64_t ms, int place = 999);
/// The newest ones behind that id, the oldest first.
std::vector<MessageSave> MessagesOf(const ServerCall& call, const Guild& guild, size_t most,
                                    const std::string& after = {});
/// Names by id.
OrderedMap<std::string, std::string> PresentIn(const ServerCall& call, const Guild& guild);
}  // namespace Server
