#include "backend/profiles/PlayerProfile.h"

#include "backend/connection/Connection.h"

Payload ToPayload(const PlayerData& player) {
    Json json = Json::Parse(ToJson(player));
    std::erase_if(json.Members(), [](const JsonMember& member) {
        return member.value == Json("") || (member.value.IsNumber() && member.value.AsDouble() == 0);
    });
    return Payload(std::move(json));
}
