#include "power/ships/ShipScreen.h"

#include "economy/wallet/PriceViews.h"
#include "power/ships/ShipUpgradePopup.h"
#include "ui/audio/Audio.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/Popup.h"
#include "ui/texts/Localization.h"
#include "ui/texts/Notation.h"

// ---- a card

void SelectShipSlot::Init(const ShipData& ship, const ShipViewData& view,
                          std::function<void(const ShipData&)> onClick) {
    Owner().SetName(ship.ShipId);
    const ShipState state = _ships->GetShipState(ship.ShipId);
    auto& card = *Get<ItemCard>();
    card.Show("", NameOf(Rarity(ship.Rarity)));
    card.level =
        state == ShipState::Locked ? "" : Format(VendrelLocalization::Get(Keys::LevelShort), {ship.Level() + 1});
    icon->SetPicture(view.ShipIconSmall);
    icon->alpha = state == ShipState::Locked ? 0.6f : 1;
    locked->SetActive(state == ShipState::Locked);
    equipped->SetActive(state == ShipState::Equipped);
    canUpgrade->SetActive(_ships->CanUpgradeShip(ship));
    _click = card.clicked.Subscribe([&ship, onClick = std::move(onClick)] { onClick(ship); });
}

// ---- the page

void EquipmentSelectShipView::OnCreated() {
    _subscriptions += _events->OnShipEquipped.Subscribe([this](const std::string&) { OnSlotSelected(*_selected); });
    _subscriptions += _events->OnShipLevelIncreased.Subscribe([this](const auto&) { OnSlotSelected(*_selected); });
    _subscriptions += _events->OnShipUnlocked.Subscribe([this](const std::string&) {
        SortShipSlots();
        OnSlotSelected(*_selected);
        ships->ScrollToCard(int(std::find(_order.begin(), _order.end(), _selected) - _order.begin()));
    });
    _subscriptions += equip->clicked.Subscribe([this] { _service->SetSelectedShip(_selected->ShipId); });
    _subscriptions += alreadyEquipped->clicked.Subscribe(
        [] { ToastHelper::Show(VendrelLocalization::Get("EQUIPMENT_ALREADY_EQUIPPED")); });
    _subscriptions += buyForGems->clicked.Subscribe([this] { BuyWithGems(); });
    _subscriptions += upgrade->clicked.Subscribe([this] {
        const ShipUpgradePopupView::Parameters parameters(_selected->ShipId);
        _popups->Show<ShipUpgradePopupPresenter, ShipUpgradePopupView>(&parameters);
    });
    for (const ShipData& ship : _service->GetAllShipsData()) _order.push_back(&ship);
    SortShipSlots();
    _selected = &_service->GetSelectedShipData();
    ships->Show(int(_order.size()), [this](Object& object, int index) {
        const ShipData& ship = *_order[size_t(index)];
        auto& card = *object.Get<SelectShipSlot>();
        card.Init(ship, (*_views)->GetShipViewData(ship.ShipId), [this](const ShipData& to) { OnSlotSelected(to); });
        card.SetSelected(&ship == _selected);
    });
    OnSlotSelected(*_selected);
}

/// What is owned comes first, then the rarest.
void EquipmentSelectShipView::SortShipSlots() {
    std::sort(_order.begin(), _order.end(), [](const ShipData* a, const ShipData* b) {
        return std::tuple(!a->IsUnlocked(), -a->Rarity, std::string_view(a->ShipId)) <
               std::tuple(!b->IsUnlocked(), -b->Rarity, std::string_view(b->ShipId));
    });
}

void EquipmentSelectShipView::OnSlotSelected(const ShipData& ship) {
    _selected = &ship;
    panel->Redraw(ship);
    mainStats->Redraw(ship);
    ships->Refresh();
    RedrawButtonStates();
}

void EquipmentSelectShipView::RedrawButtonStates() {
    const std::string& id = _selected->ShipId;
    const ShipState state = _service->GetShipState(id);
    const ShipUnlockConditionType way = _service->GetShipUnlockData(id).UnlockConditionType;
    const bool isLocked = state == ShipState::Locked, isSold = way == ShipUnlockConditionType::GemsPurchase;
    equip->SetActive(state == ShipState::Available);
    alreadyEquipped->SetActive(state == ShipState::Equipped);
    buyForGems->SetActive(isLocked && isSold);
    origin->SetActive(isLocked && !isSold && way != ShipUnlockConditionType::Free);
    if (origin->IsActive()) originText->SetKey("SHIPS_FROM_" + ToUpper(NameOf(way)));
    if (buyForGems->IsActive()) buyForGems->Get<GemsPriceButton>()->SetCost(_service->GetGemsPrice(id));
}

void EquipmentSelectShipView::BuyWithGems() {
    const std::string id = _selected->ShipId;
    if (!_service->Buy(id)) return ToastHelper::Refuse(VendrelLocalization::Get(Keys::CurrencyNotEnoughGems));
    ShipRewardPopupParameters parameters;
    parameters.ShipId = id;
    _popups->Show(PopupName::ShipReward, parameters);
}

void OpenShipsButton::OnCreated() {
    _subscriptions += Get<Button>()->clicked.Subscribe([this] { _popups->Show(PopupName::Ships); });
    _subscriptions += _events->OnShipEquipped.Subscribe([this](const std::string&) { Redraw(); });
    Redraw();
}
void OpenShipsButton::Redraw() {
    flown->SetPicture((*_views)->GetShipViewData(_ships->GetSelectedShipData().ShipId).ShipIconSmall);
}

// ---- a new ship

void ShipRewardPopupView::Show(const PopupParameters* parameters) {
    Popup::Show();
    const auto& wish = dynamic_cast<const ShipRewardPopupParameters&>(*parameters);
    const ShipViewData& view = (*_views)->GetShipViewData(wish.ShipId);
    shipName->SetText(view.ShipName());
    description->SetText(view.ShipDescription());
    ship->SetPicture(view.ShipIconBig);
    const auto grade = Rarity(_ships->GetShipData(wish.ShipId).Rarity);
    if (const ShipRarityColorData* colours = (*_colours)->GetShipRarityColorData(grade)) {
        shipName->SetColour(colours->BaseColor);
        rays->tint = colours->GlowColor;
    }
    AudioHelper::Play("Upgrade");
    ship->Owner().SetScale(0.4f);
    _tweens->Scale(ship->Owner(), 1, 0.5).With(Ease::BackOut).Unscaled();
    _subscriptions += continueButton->clicked.Subscribe([this, onEnd = wish.OnEnd] {
        const auto end = onEnd;  // hiding ends this subscription
        _popups->Hide(*this);
        if (end) end();
    });
}

void RegisterShipScreen() {
    RegisterShipPanels();
    RegisterShipUpgradePopup();
    Templates::Register<SelectShipSlot>("SelectShipSlot");
    Templates::Register<EquipmentSelectShipView>("EquipmentSelectShipView");
    Templates::Register<ShipsPopupView>("ShipsPopupView");
    Templates::Register<OpenShipsButton>("OpenShipsButton");
    Templates::Register<ShipRewardPopupView>("ShipRewardPopupView");
}
