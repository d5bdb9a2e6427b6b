#pragma once
#include "engine/scene/Object.h"

class Button;
class Element;
class Image;
class Label;
struct ShipViewConfig;
template <class T>
class ConfigReference;

/// A pilot or a guild, as all lists show them: boards, members, requests, guilds to join, rivals.
struct PilotRow {
    std::string Name;
    std::string Detail;    // below the name: a pilot's guild, a guild's members
    std::string AvatarId;  // the ship he flies; of a guild its badge
    bool IsGuild = false;
    double Power = 0;
    int Place = 0;      // 0: none yet
    std::string Value;  // what the list ranks by, as it is read
    std::string Icon;   // beside the value; empty: as the layout has it
    /// What the layout's buttons do, by their names; "" is the row itself. A button that does nothing is not there.
    std::vector<std::pair<std::string, std::function<void()>>> Buttons;
};

/// The pictures behind avatar ids. Whatever another player's id says, it is one of them.
class Avatars {
public:
    explicit Avatars(ConfigReference<ShipViewConfig>& ships) : _ships(ships) {}
    /// The id of a ship; any other is shown as the first one.
    const std::string& OfPilot(std::string_view avatarId) const;
    /// "moon"; any other is shown as "default".
    std::string OfGuild(std::string_view avatarId) const;
    /// All that guilds can choose from.
    static const std::vector<std::string>& GuildIds();

private:
    ConfigReference<ShipViewConfig>& _ships;
};

/// What a row of a long list stands on: two colours by turns, and a warm one for the player's own.
Colour GroundOf(int place, bool isOwn);

/// Shows one. A layout may lack any of its parts, see assets/views/parts/people.xml and boards.xml. In a list:
///
///     <cards name="list" card="BoardRow" fill="Both"/>
///
///     list->Show(int(rows.size()), [this](Object& card, int i) { card.Get<PilotRowView>()->Show(RowOf(i)); });
class PilotRowView : public Component {
public:
    Maybe<Element> face;  // a ship on its plate
    Maybe<Image> ship, badge, valueIcon;
    Maybe<Label> name, detail, power, place, value;
    std::vector<Element*> somebody;  // there only with somebody to show
    FIELDS(face, ship, badge, valueIcon, name, detail, power, place, value, somebody)
    NEEDS(_avatars)
    void OnCreated() override;
    void Show(const PilotRow& row);
    void ShowNobody();

private:
    const Avatars* _avatars = nullptr;
    std::vector<Button*> _buttons;
    Subscriptions _taps;
};
