#include "campaign/run/RunProbes.h"

#include "campaign/run/RunState.h"
#include "combat/ship/Ship.h"
#include "combat/ship/ShipPresenter.h"
#include "engine/Engine.h"

void OfferRunProbes(Engine& engine) {
    engine.probes.Add("ship", [&engine](std::string_view what) -> Json {
        auto* service = engine.scenes.Services().TryGet<ShipService>();
        ShipPresenter* presenter = service ? service->GetShip() : nullptr;
        Object* place = service ? service->GetShipTransform() : nullptr;
        if (!presenter || !place) return {};
        const Vec2 at = place->WorldPosition(), speed = service->GetShipView()->GetVelocity();
        if (what == "health") return presenter->GetShipHealth();
        if (what == "ratio") return double(presenter->GetShip().GetHealthRatio());
        if (what == "damage") return presenter->GetShip().TotalDamage.Value();
        if (what == "x") return double(at.x);
        if (what == "y") return double(at.y);
        if (what == "height") return double(at.Length());
        if (what == "speed") return double(speed.Length());
        return {};
    });
    engine.probes.Add("run", [&engine](std::string_view what) -> Json {
        auto* run = engine.scenes.Services().TryGet<ILevelProgressionRepository>();
        if (!run) return {};
        if (what == "level") return run->GetCurrentPlanetLevel();
        if (what == "perks") return run->GetPlayerLevel();
        if (what == "experience") return run->GetExperienceCollected();
        if (what == "time") return double(run->GetTimePlayed());
        return {};
    });
}
