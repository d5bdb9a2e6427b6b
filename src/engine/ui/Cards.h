#pragma once
#include "engine/ui/Controls.h"

/// How things of one rarity look, from look.json. An unknown name looks like the lowest.
struct RarityLook {
    std::string frame;
    Colour colour, text;
    int pips = 0;
    bool hasStuds = false, hasCrest = false;
    static const RarityLook& Of(std::string_view rarity);
};

ENUM(CardState, Open, Selected, Taken, Locked)
/// What a card brings: more than there is now, or something for a free place.
ENUM(CardGain, None, Better, Free)

/// The square card of an item; without a rarity that of money. It draws all of itself, so that long lists stay quick,
/// and can be tapped as soon as somebody listens to `clicked`. `picture` lies on it, tinted by `tint`.
class ItemCard : public Button {
public:
    std::string rarity;
    std::string amount;  // bottom right
    std::string level;   // in a pill on the lower edge
    std::string mark;    // key of the text on a red tag: new
    CardState state = CardState::Open;
    std::string kind;                // picture of what it is, bottom left
    CardGain gain = CardGain::None;  // a green arrow, or a plus
    Colour light{0, 0, 0, -1};       // behind money; its tint unless given
    FIELDS_WITH(Button, rarity, amount, level, mark, kind, state, gain, light)

    void Show(std::string_view itemPicture, std::string_view itemRarity, std::string_view itemAmount = {});
    void ShowMoney(std::string_view moneyPicture, Colour moneyTint, std::string_view moneyAmount = {});

    void Draw(Painter& painter) override;
    bool TakesTouch() const override { return clicked.IsHeard(); }

protected:
    Vec2 Measure(float mostWidth) override;

private:
    struct Written {
        std::string text;
        float size = 0;
        std::shared_ptr<const TextLayout> layout;
    };
    /// Smaller if it would be wider than `widest`.
    static const TextLayout& Write(Written& to, std::string_view text, float size, float outline, float widest);
    Written _amount, _level, _mark;
};
