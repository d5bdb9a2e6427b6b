#pragma once
#include "server/Call.h"

namespace Server {
/// Puts a letter into a player's box. `kind` is its row of ServerConfig_Letters; `values` stand for {0}, {1} in its
/// texts.
void SendLetter(Account& to, const std::string& kind, int64_t now, std::vector<std::string> values = {});
/// Those that the calendar brings to the caller, since he was here last.
void BringLetters(ServerCall& call);
}  // namespace Server
