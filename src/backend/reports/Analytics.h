#pragma once
#include "app/shell/Platform.h"
#include "app/shell/Scenes.h"
#include "engine/platform/Platform.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class IAttributionClient;

/// What an event tells: texts, whole numbers, numbers, yes and no.
struct EventParameters : std::vector<std::pair<const char*, Json>> {
    using vector::vector;
};

/// Through this features tell what the player does.
class AnalyticsEventsSender {
public:
    explicit AnalyticsEventsSender(IAnalyticsClient& client) : _client(client) {}
    /// A value that is none of the kinds above is dropped, with a line in the log.
    void RecordEvent(std::string_view name, const EventParameters& parameters = {});

private:
    IAnalyticsClient& _client;
};

/// Asks once whether reports are fine; the game begins after that.
class AnalyticsService {
public:
    static constexpr const char* AnalyticsConsent = "AnalyticsConsent";
    AnalyticsService(PopupService& popups, IAnalyticsClient& client, Preferences& preferences)
        : _popups(popups), _client(client), _preferences(preferences) {}
    /// Done once consent is settled.
    Task<> Start();
    void Consent();
    bool HasConsent() const { return _preferences.GetInt(AnalyticsConsent) == 1; }

private:
    PopupService& _popups;
    IAnalyticsClient& _client;
    Preferences& _preferences;
    bool _isAnswered = false;
};
struct AnalyticsConsentPopupParameters : PopupParameters {
    std::function<void()> Accepted;
};
class AnalyticsConsentPopupView : public Popup {
public:
    class Button* accept = nullptr;
    FIELDS(accept)
    NEEDS(_popups)
    PopupName GetPopupName() const override { return PopupName::AnalyticsConsent; }
    void Show(const PopupParameters* parameters) override;

private:
    PopupService* _popups = nullptr;
};

/// Which popups and scenes were opened.
class NavigationAnalyticsService {
public:
    NavigationAnalyticsService(PopupService& popups, AnalyticsEventsSender& events, GameSceneHelper& scenes)
        : _popups(popups), _events(events), _scenes(scenes) {}
    void Initialize();
    void Dispose() { _subscriptions.Clear(); }

private:
    PopupService& _popups;
    AnalyticsEventsSender& _events;
    GameSceneHelper& _scenes;
    Subscriptions _subscriptions;
};

/// A purchase that the store has confirmed.
struct IapProcessSuccessEvent {
    std::string ProductId, Currency;
    double Price = 0;
    bool IsSubscription = false;
};
class IIapEvents {
public:
    Subject<IapProcessSuccessEvent> OnIapProcessSuccessValid;
};
/// Which advertisement brought a player, and what he was worth: purchases and paid ads, without subscriptions.
class AttributionService {
public:
    AttributionService(IIapEvents& purchases, IAdsEvents& ads, IAttributionClient& client, Device& device)
        : _purchases(purchases), _ads(ads), _client(client), _device(device) {}
    void Initialize();
    void Dispose() { _subscriptions.Clear(); }

private:
    IIapEvents& _purchases;
    IAdsEvents& _ads;
    IAttributionClient& _client;
    Device& _device;
    bool _isTestDevice = false;
    Subscriptions _subscriptions;
};
struct TestDeviceConfig {
    std::vector<std::string> TestDevices;
    FIELDS(TestDevices)
};

void RegisterConsent();
