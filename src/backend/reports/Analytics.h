#pragma once
#include "app/shell/Platform.h"
#include "engine/platform/Platform.h"
#include "ui/popups/PopupParameters.h"

class PopupService;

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
    /// What a live event took: gems, or a film.
    void RecordGemsSpent(const char* event, double gems, const char* currency = "Gems") {
        RecordEvent("live_ops_events_gems_spent", {{"type", event}, {"currency_type", currency}, {"quantity", gems}});
    }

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
