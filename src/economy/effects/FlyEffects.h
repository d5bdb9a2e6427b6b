#pragma once
#include "app/config/ConfigReference.h"
#include "economy/effects/VisualEffects.h"
#include "economy/rewards/CurrencyViews.h"
#include "engine/ui/Element.h"

class Tweens;

/// On a counter: what is collected of this flies here.
class FlyTarget : public Component {
public:
    std::string id;
    FIELDS(id)
};

/// Shows what the player receives on its way: pieces burst from the middle, hang for a moment, and fly to the counter.
class PlayCurrencyFXView : public Element {
public:
    int maxParticlesAmount = 8;
    FIELDS_WITH(Element, maxParticlesAmount)
    NEEDS(_effects, _views, _clock, _random, _tweens)
    void OnStart() override;
    void OnUpdate() override;
    void Draw(Painter& painter) override;
    void PlayGems() { PlayResource("Gems", 10); }
    void PlayResource(const std::string& resourceType, double amount);
    size_t Count() const { return _pieces.size(); }

private:
    struct Piece {
        Picture picture;
        Colour tint;
        Vec2 burst, target;
        Ref<FlyTarget> counter;
        const char* sound;
        double age;
        float spin;
    };
    FlyTarget* TargetOf(const std::string& resourceType) const;
    IVisualEffectsEvents* _effects = nullptr;
    ConfigReference<CurrencyViewConfig>* _views = nullptr;
    Clock* _clock = nullptr;
    Random* _random = nullptr;
    Tweens* _tweens = nullptr;
    std::vector<Piece> _pieces;
    Subscriptions _subscriptions;
};
/// A few slowly twinkling stars behind a screen.
class StarField : public Element {
public:
    int count = 90;
    FIELDS_WITH(Element, count)
    NEEDS(_clock)
    void Draw(Painter& painter) override;

private:
    Clock* _clock = nullptr;
};
void RegisterFlyEffects();
