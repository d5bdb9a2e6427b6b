#include "persistence/records/Social.h"

#include "persistence/records/Kept.h"

KEPT(PlayerProfileSave)
KEPT(LeaderboardSave)
KEPT(GuildsSave)
KEPT(MailboxSave)
