#include "economy/conditions/FeatureUnlock.h"
#include "engine/platform/Platform.h"
#include "engine/ui/Texts.h"
#include "social/mailbox/LocalMailbox.h"

#include "app/config/ConfigReference.h"

namespace {
/// A letter that waits for its moment.
struct MailboxAutoMessageData {
    std::string Id, Title, Body;  // the latter two are keys of texts
    std::vector<RewardData> Reward;
    ConditionList UnlockConditions;
    FIELDS(Id, Title, Body, Reward, UnlockConditions)
};
struct MailboxAutoMessagesConfig {
    std::vector<MailboxAutoMessageData> AutoMailboxMessagesData;
    FIELDS(AutoMailboxMessagesData)
};

/// Writes each of them once on this device, at the first start of the menu that finds all of its conditions fulfilled.
class MailboxAutoMessagesService {
public:
    MailboxAutoMessagesService(FeatureUnlockService& unlocks, LocalMailboxService& letters,
                               ConfigReference<MailboxAutoMessagesConfig>& config, Preferences& sent)
        : _unlocks(unlocks), _letters(letters), _config(config), _sent(sent) {}
    void Initialize() {
        for (const MailboxAutoMessageData& message : _config->AutoMailboxMessagesData) {
            const std::string mark = "MailboxAutoMessage." + message.Id;
            if (_sent.GetInt(mark) == 1 || !_unlocks.IsUnlocked(message.UnlockConditions, AnonymousEntry(message.Id)))
                continue;
            _letters.WriteMessage(message.Id, Texts::Get(message.Title), Texts::Get(message.Body), message.Reward);
            _sent.Set(mark, 1);
        }
    }

private:
    FeatureUnlockService& _unlocks;
    LocalMailboxService& _letters;
    ConfigReference<MailboxAutoMessagesConfig>& _config;
    Preferences& _sent;
};
}  // namespace

void InstallMailboxAutoMessages(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<MailboxAutoMessagesConfig>(container);
    container.Bind<MailboxAutoMessagesService>();
}
