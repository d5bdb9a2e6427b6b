#pragma once
#include "engine/core/Fields.h"
#include "power/chests/Chest.h"
#include "ui/popups/PopupParameters.h"

struct ChestViewData {
    std::string ChestId, PreviewSprite, LockedSprite, OpenedSprite;
    std::string ChestName;  // a text key
    std::string GetChestName() const;
    FIELDS(ChestId, PreviewSprite, LockedSprite, OpenedSprite, ChestName)
};
/// Names and pictures: assets/config/ChestsViewConfig.json.
struct ChestsViewConfig {
    std::vector<ChestViewData> Chests;
    FIELDS(Chests)
    /// Throws std::out_of_range for an id without one.
    const ChestViewData& GetChestViewData(std::string_view chestId) const;
};

/// For the popup that opens chests. They were granted already, or are only there to be seen.
struct ChestPopupViewParameters : PopupParameters {
    std::function<void()> OnContinueButtonClicked;
    std::vector<Chest> Chests;
};

/// For the popup that tells what may be in a chest.
struct ChestEquipmentInfoParameters : PopupParameters {
    ChestEquipmentInfoParameters(std::string chestId, std::string chestLocale)
        : ChestId(std::move(chestId)), ChestLocale(std::move(chestLocale)) {}
    std::string ChestId;
    std::string ChestLocale;  // the text key of the title
};
