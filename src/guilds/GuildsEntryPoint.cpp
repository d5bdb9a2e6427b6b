#include "backend/live/RemoteConfig.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "guilds/Guilds.h"
#include "social/ground/PilotRow.h"
#include "social/ground/Wishes.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/PopupService.h"

namespace {
/// The door to the player's guild, or to those he could join. It bears the guild's badge.
class GuildsEntryPoint : public Component {
public:
    Image *icon = nullptr, *lock = nullptr, *dot = nullptr;
    FIELDS(icon, lock, dot)
    NEEDS(_guilds, _events, _configEvents, _avatars, _wishes, _popups)
    void OnCreated() override;

private:
    void Redraw();
    void Tapped();
    void ShowGuilds();
    GuildsService* _guilds = nullptr;
    GuildEvents* _events = nullptr;
    RemoteConfigEvents* _configEvents = nullptr;
    const Avatars* _avatars = nullptr;
    WishService* _wishes = nullptr;
    PopupService* _popups = nullptr;
    Subscriptions _subscriptions;
    Subscription _wish;
};

void GuildsEntryPoint::OnCreated() {
    const auto redraw = [this] { Redraw(); };
    _subscriptions += _configEvents->OnConfigsFetched.Subscribe(redraw);
    _subscriptions += _events->UserGuildProfileFetched.Subscribe(redraw);
    _subscriptions += _events->UserGuildKicked.Subscribe(redraw);
    _subscriptions += Get<Button>()->clicked.Subscribe([this] { Tapped(); });
    Redraw();
}

void GuildsEntryPoint::Redraw() {
    const auto& guild = _guilds->GetUserGuild();
    const bool isOpen = _guilds->IsFeatureUnlocked();
    SetActive(_guilds->IsRemoteConfigEnabled());
    icon->SetPicture(_avatars->OfGuild(guild ? guild->Profile.avatarId : ""));
    icon->tint = Colour::Hex(isOpen ? 0xFFFFFF : 0x5A6C82);
    lock->SetActive(!isOpen);
    dot->SetActive(isOpen && !guild);
}

void GuildsEntryPoint::Tapped() {
    if (!_guilds->IsFeatureUnlocked()) return ToastHelper::Refuse(_guilds->GetLockedConditionsDescription());
    _wish = _wishes->Ask(
        {}, [this] { return _guilds->UpdateUserGuildProfile(); }, [this](const UserGuilds&) { ShowGuilds(); });
}

void GuildsEntryPoint::ShowGuilds() {
    _popups->Show(_guilds->IsUserInGuild() ? PopupName::GuildLobby : PopupName::GuildsList);
}
}  // namespace

void RegisterGuildsEntryPoint() { Templates::Register<GuildsEntryPoint>("GuildsEntryPoint"); }
