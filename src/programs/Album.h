#pragma once
#include <map>
#include <set>

#include "economy/wallet/Wallet.h"
#include "engine/core/Sheet.h"
#include "engine/draw/Particles.h"
#include "engine/draw/Sprites.h"
#include "engine/services/Reports.h"
#include "engine/ui/Controls.h"
#include "programs/QuietGame.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"
#include "ui/texts/Localization.h"

/// All that a player has seen and heard, to tell what nobody ever meets.
class Album {
public:
    explicit Album(QuietMenu& game) : _game(game) {
        Texts::SetLookup([this](std::string_view key) -> std::optional<std::string> {
            _texts.insert(std::string(key));
            return VendrelLocalization::Find(key);
        });
        _popups = game.Get<PopupService>().OnPopupShowEvent().Subscribe(
            [this](Popup* popup) { _opened.insert(popup->GetPopupName()); });
        _money = game.Get<PlayerWalletEvents>().OnCurrencyCollected.Subscribe(
            [this](const CurrencyCollectedEvent& event) { _earned[event.Type][Source()] += event.Amount; });
        const std::string list = "tools/tables/worth.csv";
        ReadRows(Files::Read(list).value_or(""), list, &_worth, RowsOf<WorthRow>());
    }
    ~Album() { Texts::SetLookup(&VendrelLocalization::Find); }

    /// What is there right now.
    void Look() {
        const Object& all = _game.engine->world.Root();
        for (const Image* image : all.GetAll<Image>()) _pictures.insert(image->picture);
        for (const Button* button : all.GetAll<Button>()) _pictures.insert(button->picture);
        for (const Sprite* sprite : all.GetAll<Sprite>()) _pictures.insert(sprite->picture);
        for (const Emitter* sparks : all.GetAll<Emitter>()) _pictures.insert(sparks->picture);
    }
    void ShowWhatIsMissing() const {
        Show("popups", ValuesOf<PopupName>(), [&](PopupName name) { return _opened.contains(name); });
        std::vector<std::string> keys, pictures = NamesIn("art", ".svg"), sounds = NamesIn("sounds", ".ogg");
        for (const auto& [key, text] : VendrelLocalization::Table("en")) keys.push_back(key);
        Show("texts", keys, [&](const std::string& key) { return _texts.contains(key); });
        Show("pictures", pictures, [&](const std::string& name) { return _pictures.contains(name); });
        Show("sounds", sounds, [&](const std::string& name) { return _game.engine->sound.CountOf(name) > 0; });
        Show("currencies", ValuesOf<ResourceType>(),
             [&](ResourceType id) { return _earned.contains(std::string(NameOf(id))); });
    }
    /// What a day brought by each screen: in gems, beside minerals, coins and gear; then minerals and coins alone.
    void ShowSources(int days) const {
        ShowEarned("worth of gems", days, [this](std::string_view currency) { return WorthOf(currency); });
        ShowEarned("stones' minerals", days, &StonesFor);
        ShowEarned("coins", days, [](std::string_view currency) { return currency == "Coins" ? 1.0 : 0; });
    }

private:
    template <class F>
    void ShowEarned(const char* what, int days, F worth) const {
        std::map<std::string, double> sources;
        double all = 0;
        for (const auto& [currency, earned] : _earned)
            for (const auto& [source, amount] : earned) {
                const double part = amount * worth(currency) / days;
                sources[source] += part, all += part;
            }
        std::printf("a day brings %.0f %s:", all, what);
        for (const auto& [source, part] : sources)
            if (part >= all / 2000) std::printf(" %s %.0f,", source.c_str(), part);
        std::puts("");
    }
    /// How many stones of its planet hold one of this mineral.
    static double StonesFor(std::string_view currency) {
        constexpr std::string_view Mineral = "Resource";
        constexpr int OfEachPlanet = 6;
        constexpr double First = 4, Growth = 1.5;
        if (!currency.starts_with(Mineral)) return 0;
        const auto number = ParseInt(currency.substr(Mineral.size()));
        return number ? 1 / (First * std::pow(Growth, (*number - 1) / OfEachPlanet)) : 0;
    }
    struct WorthRow {
        std::string name;
        double gems = 0;
        FIELDS(name, gems)
    };
    double WorthOf(std::string_view currency) const {
        if (currency.starts_with("Blueprint")) return 3;
        if (currency.starts_with("ArtifactShard")) return 10;
        const auto row = std::ranges::find(_worth, currency, &WorthRow::name);
        return row == _worth.end() ? 0 : row->gems;
    }
    /// The window that he is in, below those that only show what came.
    std::string Source() const {
        const auto& popups = _game.Get<PopupService>().GetActivePopups();
        for (size_t i = popups.size(); i-- > 0;) {
            const Popup* popup = popups[i].Get();
            if (!popup || popup->GetPopupName() == PopupName::RewardClaim) continue;
            return Name(popup->GetPopupName());
        }
        return _game.engine->scenes.Active() ? std::string(_game.engine->scenes.Active()->Name()) : "";
    }
    static std::vector<std::string> NamesIn(const std::string& folder, std::string_view ending) {
        std::vector<std::string> names = Files::List(Assets::Path(folder), ending);
        for (std::string& name : names) name.resize(name.size() - ending.size());
        return names;
    }
    template <class T>
    static std::string Name(const T& name) {
        if constexpr (std::is_enum_v<T>)
            return std::string(NameOf(name));
        else
            return name;
    }
    template <class List, class F>
    static void Show(const char* what, const List& all, F isMet) {
        std::string missing;
        int count = 0, of = 0;
        for (const auto& each : all) {
            of++;
            if (!isMet(each)) missing += " " + Name(each), count++;
        }
        std::printf("nobody met %d of %d %s:%s\n", count, of, what, missing.c_str());
    }
    QuietMenu& _game;
    std::set<std::string> _texts, _pictures;
    std::map<std::string, std::map<std::string, double>> _earned;  // by currency and by where
    std::vector<WorthRow> _worth;
    std::set<PopupName> _opened;
    Subscription _popups, _money;
};
