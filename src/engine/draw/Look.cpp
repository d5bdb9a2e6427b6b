#include "engine/draw/Look.h"

#include "engine/core/Files.h"

const Json& Look() {
    static const Json* look = [] {
        auto* read = new Json;
        try {
            *read = Json::Parse(Assets::Read("look.json"));
            for (const auto& [name, value] : (*read)["color"].Members())
                if (const auto colour = ParseColour(value.AsText())) NameColour(name, *colour);
        } catch (...) {
            LogCurrentError("[Look] look.json");
        }
        return read;
    }();
    return *look;
}
