#include "engine/services/RewardedAds.h"

#include "engine/services/SystemDialogs.h"

namespace {
constexpr double LoadTime = 1, FilmTime = 5;  // seconds

AdEvent Film(std::string placement) { return {"local", "local", placement, placement, "REWARDED", "local", 0}; }
}  // namespace

Task<bool> LocalRewardedAds::Start() {
    co_await NextFrame();
    if (_control.NextWords("ads") != "no-start") co_return true;
    co_await _control.Travel("ads");
    co_return false;
}

Task<> LocalRewardedAds::Fetch() {
    _isLoaded = false;
    co_await RealSeconds(LoadTime);
    const std::string order = _control.NextWords("ads");
    const bool isForLater = order == "closed" || order == "broken";
    std::string trouble;
    try {
        trouble = co_await _control.Travel(isForLater ? "ads.load" : "ads");
    } catch (const ServiceError& error) {
        trouble = error.what();
    }
    _isLoaded = trouble.empty();
    if (_isLoaded)
        loaded.Raise(Film(""));
    else
        notLoaded.Raise({"local", 204, trouble});
}

Task<> LocalRewardedAds::Play(std::string placement) {
    const AdEvent film = Film(placement);
    const std::string order = _control.NextWords("ads");
    _isLoaded = false;
    if (order == "closed" || order == "broken") co_await _control.Travel("ads");
    if (order == "broken") {
        notShown.Raise({film, {"local", -1, "it cannot be shown"}});
        co_return;
    }
    shown.Raise(film);
    if (order == "closed") {
        hidden.Raise(film);
        co_return;
    }
    co_await _dialogs.PlayFilm(FilmTime, [&](bool isWatched) {
        if (isWatched) {
            paid.Raise(film);
            rewarded.Raise(film);
        }
        hidden.Raise(film);
    });
}
