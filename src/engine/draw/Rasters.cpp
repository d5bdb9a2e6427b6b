#include "engine/draw/Rasters.h"

#include <atomic>

#include "engine/draw/Font.h"

namespace {
constexpr int64_t StandsStill = 3;       // frames
constexpr int64_t IsSmallForGood = 90;   // until what has shrunk is made smaller
constexpr float GoodEnough = 0.82f;      // of the right size, while something moves
constexpr int LettersInBackground = 40;  // a frame
constexpr float SketchLength = 80;       // pixels of the longest side: made within a fraction of a millisecond
constexpr int64_t FirstFrames = 3;       // whoever starts the game waits anyway
constexpr float LongestSide = 2040;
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
    const float most = (facts.isLight ? 512.0f : LongestSide) / longest;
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
        Use(made->id);  // it is not forgotten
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
    _rasters[size_t(id)].lastUsed = _frame;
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
    for (Work::Item& item : work.items) {
        if (!item.error.empty()) Log::Error("[Pictures] " + item.error);
        Put(item.id, std::move(item.pixels));
    }
}

void Rasters::Put(int id, Pixels pixels) {
    Raster& raster = _rasters[size_t(id)];
    raster.width = pixels.width;
    raster.height = pixels.height;
    raster.lastUsed = _frame;
    raster.place = FindRoom(pixels.width, pixels.height);
    raster.isReady = true;
    if (raster.place) uploads.push_back({raster.place, std::move(pixels)});
}

void Rasters::BeginFrame() {
    if (PageCount() > 1) LeaveFurtherPages();
    _frame++;
    _newLetters = 0;
    double area = 0;
    for (size_t i = 0; i < _later.size() && area < PixelsInFrame;) {
        if (!_later[i]->IsFinished()) {
            i++;
            continue;
        }
        for (const Work::Item& item : _later[i]->items) area += double(item.width) * item.height;
        Take(*_later[i]);
        _later.erase(_later.begin() + long(i));
    }
}

void Rasters::EndFrame() {
    if (!_now) return;
    const std::shared_ptr<Work> work = std::move(_now);
    _now.reset();
    for (size_t i = 1; i < std::min<size_t>(work->items.size(), 8); i++) Workers::Start(work);
    work->Run();
    work->Wait();
    Take(*work);
}

Place Rasters::FindRoom(int width, int height) {
    do {
        if (const Place place = _atlas.Add(width, height)) return place;
    } while (ForgetOldest());
    if (const Place place = _atlas.Add(width, height, true)) return place;
    _atlas.BeginPage();
    return _atlas.Add(width, height, true);
}

template <class IsGone>
void Rasters::Forget(IsGone isGone) {
    for (auto* things : {&_pictures, &_letters})
        for (auto& [key, sizes] : *things)
            std::erase_if(sizes, [&](const Size& size) {
                if (size.id < 0 || !At(size.id).isReady || !isGone(At(size.id))) return false;
                if (At(size.id).place) _atlas.Free(At(size.id).place);
                _rasters[size_t(size.id)] = {};
                _free.push_back(size.id);
                return true;
            });
}

/// What was drawn long ago, and is not there now. False if there is no such thing.
bool Rasters::ForgetOldest() {
    int64_t oldest = _frame;
    for (const Raster& raster : _rasters)
        if (raster.place) oldest = std::min(oldest, raster.lastUsed);
    if (oldest >= _frame - 1) return false;
    const int64_t last = oldest + (_frame - oldest) / 4;
    Forget([=](const Raster& raster) { return raster.lastUsed <= last; });
    return true;
}

/// As soon as nothing is drawn from there that would take a while to make again.
void Rasters::LeaveFurtherPages() {
    const auto isThere = [](const Raster& raster) { return raster.place.page > 0; };
    const auto isKept = [&](const Raster& raster) {
        return isThere(raster) && raster.lastUsed >= _frame - 1 && raster.size == 0 &&
               float(std::max(raster.width, raster.height)) > SketchLength;
    };
    if (std::ranges::any_of(_rasters, isKept)) return;
    Forget(isThere);
    while (PageCount() > 1) _atlas.EndPage();
}

void Rasters::Clear() {
    _atlas = {};
    uploads.clear();
    _rasters.clear();
    _free.clear();
    _pictures.clear();
    _letters.clear();
    _now.reset();
    _later.clear();
}
