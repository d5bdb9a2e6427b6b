#include "engine/draw/Rasters.h"

#include <atomic>

#include "engine/draw/Font.h"

namespace {
constexpr int64_t StandsStill = 3;                         // frames
constexpr int64_t IsSmallForGood = 90;                     // until what has shrunk is made smaller
constexpr float GoodEnough = 0.82f;                        // of the right size, while something moves
constexpr int64_t TidyEvery = 10, TidyAtLeastEvery = 600;  // frames; the first while things are scattered
constexpr int LettersInBackground = 40;                    // a frame
constexpr float SketchLength = 80;  // pixels of the longest side: made within a fraction of a millisecond
constexpr int64_t FirstFrames = 3;  // whoever starts the game waits anyway
constexpr int ManyCalls = 8;
constexpr size_t ManyPages = 3;
constexpr int LargeArea = 300 * 300;
constexpr double PageArea = double(Atlas::Side) * Atlas::Side, FilledByMove = 0.66;
constexpr double PixelsInFrame = 5e5;  // that are sent to the screen's side while nobody waits for them
}  // namespace

/// Drawn by all who have time, the main thread among them.
struct Rasters::Work final : Workers::Job {
    struct Item {
        int id;
        const PictureFacts* facts;
        int width, height;
        Pixels pixels;
        std::string error;
    };
    std::vector<Item> items;
    size_t count = 0;  // stays when the items are taken and a late worker looks in
    std::atomic<size_t> next{0}, done{0};

    void Run() override {
        for (size_t i; (i = next++) < count;) {
            Item& item = items[i];
            try {
                item.pixels = Rasterise(*item.facts, item.width, item.height);
            } catch (const std::exception& error) {
                item.error = error.what();
            }
            done++;
            done.notify_all();
        }
    }
    bool IsFinished() const { return done == count; }
    void Wait() {
        for (size_t ready; (ready = done) < count;) done.wait(ready);
    }
};

namespace {
bool IsNothing(const PictureFacts& facts, float scale) {
    return std::max(facts.size.x, facts.size.y) <= 0 || !(scale > 0);
}
/// The size that serves for this one. Light is soft: few sizes do, and none above 512.
float StepOf(const PictureFacts& facts, float scale) {
    const float longest = std::max(facts.size.x, facts.size.y);
    const float most = (facts.isLight ? 512.0f : float(Atlas::Side - 8)) / longest;
    const float least = facts.isLight ? 64 / longest : 0.001f;
    const float steps = facts.isLight ? 1 : 4;  // to the double size
    return std::min(most, std::exp2(std::ceil(std::log2(std::max(scale, least)) * steps - 0.05f) / steps));
}
}  // namespace

void Rasters::Prepare(Picture picture, float scale) {
    const PictureFacts& facts = FactsOf(picture);
    Sizes& sizes = _pictures[uint64_t(picture.Id())];
    if (_isExact || IsNothing(facts, scale)) return;
    const float wanted = StepOf(facts, scale);
    const auto made =
        std::ranges::find_if(sizes, [=](const Size& size) { return size.id >= 0 && size.scale >= wanted; });
    if (made != sizes.end())
        Use(made->id);  // it is not tidied away
    else
        Start(picture, wanted, AddSize(sizes, wanted), false);
}

int Rasters::Find(Picture picture, float scale, float atRest) {
    const PictureFacts& facts = FactsOf(picture);
    if (IsNothing(facts, scale)) return Nothing;
    const float wanted = StepOf(facts, scale);
    Sizes& sizes = _pictures[uint64_t(picture.Id())];
    bool isSettled = false;
    int poor = -1;
    int id = Choose(sizes, wanted, isSettled, &poor);
    if (id < 0) {
        const float size = _isExact ? wanted : std::max(wanted, StepOf(facts, atRest));
        if (_isExact || _frame <= FirstFrames || size * std::max(facts.size.x, facts.size.y) <= SketchLength) {
            Start(picture, size, id = AddSize(sizes, size), true);
        } else {
            if (std::ranges::none_of(sizes, [=](const Size& s) { return s.id >= 0 && s.scale >= size; }))
                Start(picture, size, AddSize(sizes, size), false);
            id = poor >= 0 ? poor : Sketch(picture, sizes);
        }
    } else if (isSettled) {
        Start(picture, wanted, AddSize(sizes, wanted), false);
    }
    return Use(id);
}

/// Something to see until the right size is there.
int Rasters::Sketch(Picture picture, Sizes& sizes) {
    const Vec2 size = FactsOf(picture).size;
    const float scale = SketchLength / std::max(size.x, size.y);
    const int id = AddSize(sizes, scale);
    Start(picture, scale, id, true);
    return id;
}

int Rasters::FindLetter(char32_t letter, bool isBold, float size, float atRest, float outline) {
    // small letters are drawn pixel for pixel
    const auto step = [](float exact) {
        return exact > 96 ? std::min(400.0f, std::ceil(exact / 4 - 0.01f) * 4) : std::round(exact * 4) / 4;
    };
    const float wanted = std::max(1.0f, step(size));
    const uint64_t key = uint64_t(letter) << 16 | uint64_t(std::lround(outline * 1000)) << 1 | uint64_t(isBold);
    Sizes& sizes = _letters[key];
    bool isSettled = false;
    int id = Choose(sizes, wanted, isSettled);
    if (id < 0 || (isSettled && _newLetters++ < LettersInBackground)) {
        const float made = id < 0 && !_isExact ? std::max(wanted, step(atRest)) : wanted;
        Fonts::Glyph glyph = Fonts::Draw(letter, isBold, made, outline * made);
        id = AddSize(sizes, made);
        Raster& raster = _rasters[size_t(id)];
        raster.offset = glyph.offset;
        raster.size = made;
        Put(id, std::move(glyph.pixels));
    }
    return Use(id);
}

int Rasters::Use(int id) {
    Raster& raster = _rasters[size_t(id)];
    raster.times = raster.lastUsed == _frame ? raster.times + 1 : 1;
    raster.lastUsed = _frame;
    return id;
}

/// The best size that is there, or −1 where none is good enough; then `poor` is what there is. `isSettled`: the right
/// one is to follow.
int Rasters::Choose(Sizes& sizes, float wanted, bool& isSettled, int* poor) {
    int best = -1;
    float bestScale = 0;
    Size* own = nullptr;
    for (Size& size : sizes) {
        if (size.scale == wanted) own = &size;
        if (size.id < 0 || !_rasters[size_t(size.id)].isReady) continue;
        if (size.scale == wanted) return size.id;
        if (best < 0 || (bestScale < wanted ? size.scale > bestScale : size.scale > wanted && size.scale < bestScale))
            best = size.id, bestScale = size.scale;
    }
    if (_isExact || best < 0 || bestScale < wanted * GoodEnough) {
        if (poor) *poor = best;
        return -1;
    }
    if (!own) {
        std::erase_if(sizes, [this](const Size& size) { return size.id < 0 && size.lastWanted < _frame - 1; });
        own = &sizes.emplace_back(Size{wanted, -1, _frame, _frame});
    }
    if (own->lastWanted < _frame - 1) own->wantedSince = _frame;
    own->lastWanted = _frame;
    const int64_t patience = bestScale > wanted ? IsSmallForGood : StandsStill;
    isSettled = own->id < 0 && _frame - own->wantedSince >= patience;
    return best;
}

int Rasters::AddSize(Sizes& sizes, float scale) {
    int id = int(_rasters.size());
    if (_free.empty()) {
        _rasters.emplace_back();
    } else {
        id = _free.back();
        _free.pop_back();
        _rasters[size_t(id)] = {};
    }
    _rasters[size_t(id)].lastUsed = _frame;
    for (Size& size : sizes)
        if (size.scale == scale && size.id < 0) return size.id = id;
    sizes.push_back({scale, id, _frame, _frame});
    return id;
}

void Rasters::Start(Picture picture, float scale, int id, bool isNeededNow) {
    const PictureFacts& facts = FactsOf(picture);
    Raster& raster = _rasters[size_t(id)];
    raster.width = std::max(1, int(std::lround(facts.size.x * scale)));
    raster.height = std::max(1, int(std::lround(facts.size.y * scale)));
    raster.isReady = isNeededNow;
    raster.isLarge = AreaOf(id) > LargeArea && !facts.isLight;
    std::shared_ptr<Work> later;
    std::shared_ptr<Work>& work = isNeededNow ? _now : later;
    if (!work) work = std::make_shared<Work>();
    work->items.push_back({id, &facts, raster.width, raster.height, {}, {}});
    work->count = work->items.size();
    if (isNeededNow) return;
    Workers::Start(later);
    _later.push_back(std::move(later));
}

void Rasters::Take(Work& work) {
    SortBy(work.items, [](const Work::Item& item) { return item.height; });  // packs better
    for (Work::Item& item : work.items) {
        if (!item.error.empty()) Log::Error("[Pictures] " + item.error);
        Put(item.id, std::move(item.pixels));
    }
}

void Rasters::Put(int id, Pixels pixels) {
    Raster& raster = _rasters[size_t(id)];
    raster.width = pixels.width;
    raster.height = pixels.height;
    raster.place = FindRoom(_atlas, raster, false);
    raster.isReady = true;
    raster.lastUsed = _frame;
    raster.pixels = std::move(pixels);
    if (raster.place) uploads.push_back({id, raster.place});
}

void Rasters::BeginFrame(int lastCalls) {
    _frame++;
    _newLetters = 0;
    double area = 0;
    for (size_t i = 0; i < _later.size() && area < PixelsInFrame;) {
        if (!_later[i]->IsFinished()) {
            i++;
            continue;
        }
        for (const Work::Item& item : _later[i]->items) area += AreaOf(item.id);
        Take(*_later[i]);
        _later.erase(_later.begin() + long(i));
    }
    const bool isScattered = lastCalls > ManyCalls;
    const bool isDue = isScattered || _atlas.PagesForSmall() > 1 || PageCount() > ManyPages;
    if (_move)
        GoOnMoving();
    else if (_frame - _lastTidy >= (isDue ? TidyEvery : TidyAtLeastEvery))
        Tidy(isScattered);
}

void Rasters::EndFrame() {
    if (_atlas.Pages().empty()) _atlas.BeginPage(false);  // plain colour needs its white pixels
    if (!_now) return;
    const std::shared_ptr<Work> work = std::move(_now);
    _now.reset();
    for (size_t i = 1; i < std::min<size_t>(work->items.size(), 8); i++) Workers::Start(work);
    work->Run();
    work->Wait();
    Take(*work);
}

double Rasters::AreaOf(int id) const { return double(At(id).width + 2) * double(At(id).height + 2); }

Place Rasters::FindRoom(Atlas& atlas, const Raster& raster, bool isTight) {
    return atlas.Add(raster.width, raster.height, raster.isLarge, isTight);
}

/// A screen that has closed leaves its pictures behind, and new ones begin further pages. What was used last moves onto
/// as few as can be.
void Rasters::Tidy(bool isScattered) {
    _lastTidy = _frame;
    const size_t pages = PageCount();
    if (pages < 2) return;
    const auto isNeeded = [this](int id) { return At(id).lastUsed >= _frame - 2; };
    std::vector<int> latest;
    double needed = 0;
    for (size_t i = 0; i < _rasters.size(); i++) {
        if (!_rasters[i].place) continue;
        latest.push_back(int(i));
        if (isNeeded(int(i))) needed += AreaOf(int(i));
    }
    SortBy(latest, [this](int id) { return -At(id).lastUsed; });
    // some room stays for what comes next
    double room = std::max(needed, FilledByMove * PageArea * std::ceil(needed / PageArea));
    const auto end = std::ranges::find_if(latest, [&](int id) { return (room -= AreaOf(id)) < 0; });
    latest.erase(end, latest.end());

    // one page takes what is small or stands all over the screen, and more while it has room
    SortBy(latest, [&](int id) { return isNeeded(id) ? AreaOf(id) / At(id).times : 1e9; });
    double shared = FilledByMove * PageArea;
    bool isBetter = false;
    std::erase_if(latest, [&](int id) {
        const bool hasRoom = (shared -= AreaOf(id)) >= 0, isLarge = !hasRoom && AreaOf(id) > LargeArea;
        isBetter |= isScattered && isNeeded(id) && isLarge != At(id).isLarge;
        _rasters[size_t(id)].isLarge = isLarge;
        return !hasRoom && !isLarge && !isNeeded(id);
    });

    SortBy(latest, [this](int id) { return -At(id).height; });
    Move move;
    move.begun = _frame;
    move.isMoved.resize(_rasters.size());
    for (const int id : latest) {
        move.isMoved[size_t(id)] = true;
        move.things.push_back({id, FindRoom(move.to, At(id), true)});
    }
    if (isBetter || move.to.Pages().size() < pages || move.to.PagesForSmall() < _atlas.PagesForSmall())
        _move = std::move(move);
    else
        _lastTidy += 3 * TidyEvery;  // no use for now
}

void Rasters::GoOnMoving() {
    Move& move = *_move;
    move.isMoved.resize(_rasters.size());
    for (size_t id = 0; id < _rasters.size(); id++) {  // what came meanwhile, or is needed again
        const Raster& raster = _rasters[id];
        if (move.isMoved[id] || !raster.isReady || raster.lastUsed < move.begun) continue;
        move.isMoved[id] = true;
        if (raster.place) move.things.push_back({int(id), FindRoom(move.to, raster, false)});
    }
    for (double area = 0; move.next < move.things.size() && area < PixelsInFrame; move.next++) {
        uploads.push_back(move.things[move.next]);
        area += AreaOf(move.things[move.next].raster);
    }
    if (move.next == move.things.size()) EndMove();
}

/// What was not moved is forgotten.
void Rasters::EndMove() {
    const Move move = std::move(*_move);
    _move.reset();
    _atlas = move.to;
    _lastTidy = _frame;
    for (const auto& [id, place] : move.things) _rasters[size_t(id)].place = place;
    for (auto* things : {&_pictures, &_letters})
        for (auto& [key, sizes] : *things)
            std::erase_if(sizes, [&](const Size& size) {
                if (size.id < 0) return true;
                if (move.isMoved[size_t(size.id)] || !At(size.id).isReady) return false;
                _rasters[size_t(size.id)] = {};
                _free.push_back(size.id);
                return true;
            });
}

std::vector<int> Rasters::Pages() const {
    std::vector<int> pages = _atlas.Pages();
    if (_move)
        for (const int page : _move->to.Pages()) pages.push_back(page);
    return pages;
}

void Rasters::Clear() {
    _atlas = {};
    _move.reset();
    uploads.clear();
    _rasters.clear();
    _free.clear();
    _pictures.clear();
    _letters.clear();
    _now.reset();
    _later.clear();
}
