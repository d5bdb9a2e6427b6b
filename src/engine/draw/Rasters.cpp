#include "engine/draw/Rasters.h"

#include <atomic>

#include "engine/draw/Font.h"

namespace {
constexpr int64_t StandsStill = 3;                         // frames
constexpr int64_t IsSmallForGood = 90;                     // until what has shrunk is made smaller
constexpr float GoodEnough = 0.82f;                        // of the right size, while something moves
constexpr int64_t TidyEvery = 30, TidyAtLeastEvery = 600;  // frames; the first while a screen is scattered
constexpr int ManyCalls = 8;
constexpr int LettersInBackground = 40;  // a frame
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
    int id = Choose(sizes, wanted, isSettled);
    if (id < 0) {
        const float size = _isExact ? wanted : std::max(wanted, StepOf(facts, atRest));
        Start(picture, size, id = AddSize(sizes, size), true);
    } else if (isSettled) {
        Start(picture, wanted, AddSize(sizes, wanted), false);
    }
    return Use(id);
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
        const Fonts::Glyph glyph = Fonts::Draw(letter, isBold, made, outline * made);
        id = AddSize(sizes, made);
        Raster& raster = _rasters[size_t(id)];
        raster.place = atlas.Add(glyph.pixels);
        raster.offset = glyph.offset;
        raster.width = glyph.pixels.width;
        raster.height = glyph.pixels.height;
        raster.size = made;
        raster.isReady = true;
    }
    return Use(id);
}

int Rasters::Use(int id) {
    Raster& raster = _rasters[size_t(id)];
    raster.times = raster.lastUsed == _frame ? raster.times + 1 : 1;
    raster.lastUsed = _frame;
    return id;
}

/// The best size that is there, or −1 where a new one must be made now. `isSettled`: the right one is to follow.
int Rasters::Choose(Sizes& sizes, float wanted, bool& isSettled) {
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
    if (_isExact || best < 0 || bestScale < wanted * GoodEnough) return -1;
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
    SortBy(work.items, [](const Work::Item& item) { return item.height; });  // packs better
    for (Work::Item& item : work.items) {
        if (!item.error.empty()) Log::Error("[Pictures] " + item.error);
        Raster& raster = _rasters[size_t(item.id)];
        raster.place = atlas.Add(item.pixels);
        raster.isReady = true;
    }
}

void Rasters::BeginFrame(int lastCalls) {
    _frame++;
    _newLetters = 0;
    for (size_t i = _later.size(); i--;)
        if (_later[i]->IsFinished()) {
            Take(*_later[i]);
            _later.erase(_later.begin() + long(i));
        }
    if (_frame - _lastTidy >= (lastCalls > ManyCalls ? TidyEvery : TidyAtLeastEvery)) Tidy();
}

void Rasters::EndFrame() {
    atlas.NeedPage();
    if (!_now) return;
    const std::shared_ptr<Work> work = std::move(_now);
    _now.reset();
    for (size_t i = 1; i < std::min<size_t>(work->items.size(), 8); i++) Workers::Start(work);
    work->Run();
    work->Wait();
    Take(*work);
}

/// A screen that has closed leaves its pictures behind, and new ones came to lie wherever there was room. What was
/// used last moves onto as few pages as can be, so that a screen stays a few draw calls.
void Rasters::Tidy() {
    _lastTidy = _frame;
    const size_t pages = atlas.Pages().size();
    if (pages < 2 || !_later.empty()) return;
    std::vector<int> latest;
    for (size_t i = 0; i < _rasters.size(); i++)
        if (_rasters[i].isReady) latest.push_back(int(i));
    SortBy(latest, [this](int id) { return -At(id).lastUsed; });
    // some room stays for what comes next; large things need more of it to lie beside one another
    for (size_t to = 1; to <= pages; to++)
        if ((to > 1 && MoveTo(to, 0.75, latest)) || MoveTo(to, 0.66, latest) || MoveTo(to, 0.45, latest)) return;
    _lastTidy += 3 * TidyEvery;  // no use for now
}

double Rasters::AreaOf(int id) const { return double(At(id).width + 2) * double(At(id).height + 2); }

bool Rasters::MoveTo(size_t pages, double filled, const std::vector<int>& latest) {
    double area = 0;
    std::vector<int> kept;
    for (const int id : latest) {
        if (area + AreaOf(id) > filled * double(pages) * Atlas::Side * Atlas::Side) {
            if (At(id).lastUsed >= _frame - 2) return false;
            break;
        }
        area += AreaOf(id);
        kept.push_back(id);
    }
    // what is small, or stands all over a screen, lies together; the large that is drawn once may lie elsewhere
    SortBy(kept,
           [this](int id) { return At(id).lastUsed < _frame - 2 ? 1e9 : AreaOf(id) / std::max(At(id).times, 1); });

    Atlas fresh;
    std::vector<std::pair<int, Place>> places;
    for (size_t page = 0, next = 0; page < pages; page++) {
        std::vector<int> together;
        for (double left = filled * Atlas::Side * Atlas::Side; next < kept.size() && (left > 0 || page + 1 == pages);
             next++) {
            together.push_back(kept[next]);
            left -= AreaOf(kept[next]);
        }
        SortBy(together, [this](int id) { return -At(id).height; });
        fresh.BeginPage();
        for (const int id : together) places.emplace_back(id, At(id).place ? fresh.Take(atlas, At(id).place) : Place{});
    }
    if (fresh.Pages().size() > pages) return false;

    std::vector<bool> isKept(_rasters.size());
    for (const auto& [id, place] : places) {
        _rasters[size_t(id)].place = place;
        isKept[size_t(id)] = true;
    }
    atlas = std::move(fresh);
    for (auto* things : {&_pictures, &_letters})
        for (auto& [key, sizes] : *things)
            std::erase_if(sizes, [&](const Size& size) {
                if (size.id >= 0 && isKept[size_t(size.id)]) return false;
                if (size.id < 0) return true;
                _rasters[size_t(size.id)] = {};
                _free.push_back(size.id);
                return true;
            });
    return true;
}

void Rasters::Clear() {
    atlas = {};
    _rasters.clear();
    _free.clear();
    _pictures.clear();
    _letters.clear();
    _now.reset();
    _later.clear();
}
