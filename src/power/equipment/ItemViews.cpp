#include "power/equipment/ItemViews.h"

#include "ui/texts/Localization.h"

std::string EquipmentGroupViewData::GetEquipmentName() const { return VendrelLocalization::Get(EquipmentName); }
std::string EquipmentGroupViewData::GetEquipmentDescription() const {
    return VendrelLocalization::Get(EquipmentDescription);
}
std::string EquipmentGroupViewData::GetEquipmentRarityBonusDescription(Rarity rarity) const {
    const std::string* key = EquipmentRarityBonusDescription.Find(rarity);
    return key && !key->empty() ? VendrelLocalization::Get(*key) : "";
}

namespace {
bool IsNumber(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(), [](char c) { return c >= '0' && c <= '9'; });
}
/// What stands before "_r3" or "_r3.2" at the end; without such an ending all of it.
std::string_view WithoutRarity(std::string_view itemId) {
    const size_t at = itemId.rfind("_r");
    if (at == std::string_view::npos) return itemId;
    const std::string_view rank = itemId.substr(at + 2);
    const size_t point = rank.find('.');
    const bool isRank = point == std::string_view::npos
                            ? IsNumber(rank)
                            : IsNumber(rank.substr(0, point)) && IsNumber(rank.substr(point + 1));
    return isRank ? itemId.substr(0, at) : itemId;
}
}  // namespace

const EquipmentGroupViewData& EquipmentViewConfig::GetDataByGroupId(std::string_view groupId) const {
    if (const EquipmentGroupViewData* data = Items.Find(groupId)) return *data;
    throw std::out_of_range("EquipmentViewConfig data missing for ItemGroupId: " + std::string(groupId));
}
const EquipmentGroupViewData& EquipmentViewConfig::GetDataByItemId(std::string_view itemId) const {
    if (const EquipmentGroupViewData* data = Items.Find(WithoutRarity(itemId))) return *data;
    throw std::out_of_range("EquipmentViewConfig data missing for ItemId: " + std::string(itemId));
}
