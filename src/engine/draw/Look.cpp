#include "engine/draw/Look.h"

#include "engine/core/Files.h"

namespace {
void Name(std::string_view name, const Json& text) {
    if (const auto colour = ParseColour(text.AsText())) NameColour(name, *colour);
}
}  // namespace

const Json& Look() {
    static const Json* look = [] {
        auto* read = new Json;
        try {
            *read = Json::Parse(Assets::Read("look.json"));
            for (const auto& [name, value] : (*read)["color"].Members()) Name(name, value);
            for (const auto& [rarity, value] : (*read)["rarity"].Members()) Name(rarity, value["text"]);
        } catch (...) {
            LogCurrentError("[Look] look.json");
        }
        return read;
    }();
    return *look;
}
