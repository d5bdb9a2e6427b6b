#include "persistence/SavedRandom.h"

#include "persistence/records/Economy.h"
#include "persistence/SaveCommands.h"

void SavedRandom::Initialize() {
    if (_save.Get<RandomSeedsSave>().Player) return;
    _save.Change<RandomSeedsSave>([this](auto& save) { save.Player = DrawSeed(); });
}

void SavedRandom::BeginRun() {
    _save.Change<RandomSeedsSave>([this](auto& save) { save.Run = DrawSeed(); });
}

Random SavedRandom::ForEvent(int eventId, int draw) const {
    Random event(uint64_t(_save.Get<RandomSeedsSave>().Player + eventId));
    return Random(event.Next() + uint64_t(draw));
}

Random SavedRandom::ForNextDraw(ICommandApplier& save) {
    const RandomSeedsSave seeds = save.Get<RandomSeedsSave>();
    save.Change<RandomSeedsSave>([&](auto& next) { next.Draws = seeds.Draws < INT32_MAX ? seeds.Draws + 1 : 0; });
    return Random(Random(uint64_t(seeds.Player)).Next() + uint64_t(seeds.Draws));
}

Random SavedRandom::ForRun(int draw) const {
    Random run(uint64_t(_save.Get<RandomSeedsSave>().Run));
    return Random(run.Next() + uint64_t(draw));
}
