#include "engine/ui/Cards.h"

#include <map>

#include "engine/draw/Look.h"
#include "engine/draw/Palette.h"
#include "engine/ui/Ui.h"

const RarityLook& RarityLook::Of(std::string_view rarity) {
    static const auto* all = [] {
        auto* looks = new std::map<std::string, RarityLook, std::less<>>;
        (*looks)[""] = {"item_common", Colour::Hex(0x9FB4CA), Colour::Hex(0xC6D6E6)};
        for (const JsonMember& member : Look()["rarity"].Members()) {
            const auto colour = [&](const char* key) {
                return ParseColour(member.value[key].AsText()).value_or(Colour{});
            };
            RarityLook& look = (*looks)[member.key];
            look = {"item_" + ToLower(member.key), colour("color"), colour("text")};
            look.pips = int(member.value["pips"].AsInt());
            const std::string& ornament = member.value["ornament"].AsText();
            look.hasStuds = ornament.find("studs") != std::string::npos;
            look.hasCrest = ornament.find("crest") != std::string::npos;
        }
        return looks;
    }();
    const auto found = all->find(rarity);
    return found == all->end() ? all->at("") : found->second;
}

// ---- the card

void ItemCard::Show(std::string_view itemPicture, std::string_view itemRarity, std::string_view itemAmount) {
    picture = itemPicture;
    rarity = itemRarity;
    amount = itemAmount;
    tint = {};
}

void ItemCard::ShowMoney(std::string_view moneyPicture, Colour moneyTint, std::string_view moneyAmount) {
    Show(moneyPicture, "", moneyAmount);
    tint = moneyTint;
}

Vec2 ItemCard::Measure(float mostWidth) {
    const bool fillsX = fill == Fill::X || fill == Fill::Both;
    const float side = width >= 0 ? width : height >= 0 ? height : fillsX ? mostWidth : std::min(mostWidth, 186.0f);
    return {side, side};
}

const TextLayout& ItemCard::Write(Written& to, std::string_view text, float size, float outline, float widest) {
    if (!to.layout || to.text != text || to.size != size) {
        TextStyle style;
        style.size = size;
        style.isBold = true;
        style.outline = outline;
        style.colour = {};
        to = {std::string(text), size, TextLayout::Make(text, style)};
        if (const float wide = to.layout->Size().x; wide > widest) {
            style.size = std::floor(size * widest / wide);
            to.layout = TextLayout::Make(text, style);
        }
    }
    return *to.layout;
}

void ItemCard::Draw(Painter& painter) {
    static const Picture plain = Picture::Find("item"), glow = Picture::Find("glow_soft"),
                         shine = Picture::Find("item_shine"), studs = Picture::Find("item_studs"),
                         crest = Picture::Find("item_crest"), pip = Picture::Find("pip"), row = Picture::Find("row"),
                         pill = Picture::Find("pill"), tag = Picture::Find("tag"), edge = Picture::Find("glow_edge"),
                         check = Picture::Find("check_on"), lock = Picture::Find("ic_lock"),
                         better = Picture::Find("ic_gain"), free = Picture::Find("ic_plus"),
                         disc = Picture::Find("bubble");
    const Rect rect = LocalRect();
    const float s = std::min(rect.w, rect.h);
    const auto at = [&](float x, float y, float w, float h) {  // parts of the side, around a middle
        return Rect{rect.x + rect.w * x - s * w / 2, rect.y + rect.h * y - s * h / 2, s * w, s * h};
    };
    const auto write = [&](const TextLayout& text, Vec2 middle, Colour colour) {
        painter.Draw(text, middle - text.Size() / 2, colour);
    };
    const Colour pressed = IsPressed() ? Colour::Hex(0xD8D8D8) : Colour{};
    const bool isMoney = rarity.empty(), isLocked = state == CardState::Locked;
    const RarityLook& look = RarityLook::Of(rarity);

    if (state == CardState::Selected) painter.DrawNine(edge, rect.Grown(30), Palette::Gold, true);
    if (isMoney || isLocked)
        painter.DrawNine(plain, rect, isLocked ? Palette::Locked : Colour::Hex(0x6F93B8) * pressed);
    else
        painter.DrawNine(Picture::Find(look.frame), rect, pressed);
    if (isMoney && !isLocked)
        painter.Draw(glow, at(0.5f, 0.5f, 0.86f, 0.86f), (light.a < 0 ? tint : light).WithAlpha(0.55f), true);
    if (const Picture item = Picture::Find(picture)) {
        const Vec2 own = item.Size();
        const float k = (isMoney ? 0.62f : 0.74f) / std::max({1.0f, own.x, own.y});
        painter.Draw(item, at(0.5f, 0.47f, own.x * k, own.y * k), isLocked ? tint * Palette::Locked : tint * pressed);
    }
    painter.Draw(shine, rect);
    if (!isMoney && !isLocked) {
        const float pipsAt = level.empty() ? 0.9f : 0.8f;  // above the level
        if (look.hasStuds) painter.Draw(studs, rect);
        if (look.hasCrest) painter.Draw(crest, at(0.5f, 0, 0.44f, 0.205f), look.text);
        for (int i = 0; i < look.pips; i++)
            painter.Draw(pip, at(0.5f + (float(i) - float(look.pips - 1) / 2) * 0.14f, pipsAt, 0.16f, 0.16f),
                         Palette::Cream);
    }
    if (!amount.empty()) {
        const TextLayout& text = Write(_amount, amount, std::max(24.0f, std::round(s * 0.19f)), 0.1f, s * 0.84f);
        const bool hasPips = !isMoney && !isLocked && look.pips > 0;  // they stay free
        const float up = hasPips ? s * 0.17f + text.Size().y * 0.42f : s * 0.17f;
        write(text, {rect.Right() - s * 0.08f - text.Size().x / 2, rect.Bottom() - up}, Palette::Cream);
    }
    if (state == CardState::Taken) {
        painter.DrawNine(row, rect.Grown(-3), Palette::Ink.WithAlpha(0.6f));
        painter.Draw(check, at(0.5f, 0.5f, 0.38f, 0.38f));
    }
    if (isLocked) painter.Draw(lock, at(0.5f, 0.48f, 0.42f, 0.42f), Colour::Hex(0xDCE9F7));
    if (!level.empty()) {
        const TextLayout& text = Write(_level, level, std::max(24.0f, std::round(s * 0.145f)), 0, s);
        const float high = text.Size().y * 1.1f, wide = text.Size().x + high * 0.8f;
        painter.DrawNine(pill, {-wide / 2, rect.Bottom() - high * 0.62f, wide, high}, Palette::Ink);
        write(text, {0, rect.Bottom() - high * 0.12f}, state == CardState::Taken ? Palette::Gain : Palette::Cream);
    }
    if (!mark.empty()) {
        const TextLayout& text = Write(_mark, Texts::Get(mark), std::max(24.0f, std::round(s * 0.13f)), 0, s);
        const float high = text.Size().y * 1.3f, wide = text.Size().x + high * 0.8f;
        painter.DrawNine(tag, {rect.x - s * 0.05f, rect.y - s * 0.07f, wide, high}, Colour::Hex(0xE23A48));
        write(text, {rect.x - s * 0.05f + wide / 2, rect.y - s * 0.07f + high / 2}, Palette::Cream);
    }
    if (!kind.empty()) {
        painter.Draw(disc, at(0.12f, 0.88f, 0.27f, 0.27f), Palette::Ink.WithAlpha(0.85f));
        painter.Draw(Picture::Find(kind), at(0.12f, 0.88f, 0.17f, 0.17f), look.text);
    }
    if (gain == CardGain::Better) painter.Draw(better, at(0.87f, 0.12f, 0.26f, 0.26f), Palette::Gain);
    if (gain == CardGain::Free) {
        painter.Draw(disc, at(0.87f, 0.12f, 0.3f, 0.3f), Palette::Ink);
        painter.Draw(free, at(0.87f, 0.12f, 0.2f, 0.2f), Palette::Gain);
    }
}
