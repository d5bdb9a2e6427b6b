#include "engine/draw/Screen.h"

#include <SDL.h>
#include <SDL_image.h>

#include "engine/draw/Atlas.h"
#include "engine/draw/Font.h"
#include "engine/draw/TextLayout.h"

namespace {
constexpr size_t MostPages = 8;  // 16 MB each
const Colour Ink = Colour::Hex(0x050A14);

/// A picture at one size, or one letter.
struct Raster {
    Picture picture;
    int width = 0, height = 0;
    Place place;
    Vec2 offset;  // letters only
};

struct Corner {
    Vec2 place;
    SDL_Color colour;
    Vec2 picture;
};
struct Batch {
    int raster;  // −1: plain colour
    size_t from, to;
};

SDL_Color Premultiplied(const Colour& c, bool isLight) {
    const auto byte = [](float v) { return uint8_t(std::clamp(v, 0.0f, 1.0f) * 255 + 0.5f); };
    return {byte(c.r * c.a), byte(c.g * c.a), byte(c.b * c.a), isLight ? uint8_t(0) : byte(c.a)};
}

Corner Between(const Corner& a, const Corner& b, float t) {
    const auto mix = [t](uint8_t x, uint8_t y) { return uint8_t(Lerp(float(x), float(y), t) + 0.5f); };
    return {Lerp(a.place, b.place, t),
            {mix(a.colour.r, b.colour.r), mix(a.colour.g, b.colour.g), mix(a.colour.b, b.colour.b),
             mix(a.colour.a, b.colour.a)},
            Lerp(a.picture, b.picture, t)};
}

/// Rasters wanted by this frame but not made yet are made together at its end, on all cores.
class Rasters {
public:
    const Raster& At(int id) const { return _rasters[size_t(id)]; }

    /// `scale`: device pixels for each of the picture's own.
    int Find(Picture picture, float scale) {
        const PictureFacts& facts = FactsOf(picture);
        const float longest = std::max(facts.size.x, facts.size.y);
        if (longest <= 0 || scale <= 0) return -2;
        const float most = (facts.isLight ? 512.0f : float(Atlas::Side - 8)) / longest;
        const int step = int(std::ceil(std::log2(std::min(scale, most)) * 4 - 0.05f));
        const uint64_t key = uint64_t(picture.Id()) << 16 | uint64_t(step + 200);
        const auto [found, isNew] = _pictures.emplace(key, int(_rasters.size()));
        if (isNew) {
            const float exact = std::min(std::exp2(float(step) / 4), most);
            Raster raster;
            raster.picture = picture;
            raster.width = std::max(1, int(std::lround(facts.size.x * exact)));
            raster.height = std::max(1, int(std::lround(facts.size.y * exact)));
            _rasters.push_back(raster);
            _missing.push_back(found->second);
        }
        return found->second;
    }

    int FindLetter(char32_t letter, bool isBold, int size, float outline) {
        const uint64_t key = uint64_t(letter) << 32 | uint64_t(size) << 16 | uint64_t(outline * 16) << 1 | isBold;
        const auto [found, isNew] = _letters.emplace(key, int(_rasters.size()));
        if (isNew) {
            const Fonts::Glyph glyph = Fonts::Draw(letter, isBold, size, outline);
            Raster raster;
            raster.place = atlas.Add(glyph.pixels);
            raster.width = glyph.pixels.width;
            raster.height = glyph.pixels.height;
            raster.offset = glyph.offset;
            _rasters.push_back(raster);
        }
        return found->second;
    }

    void MakeMissing() {
        if (_missing.empty()) return;
        struct Drawing final : Workers::Job {
            const PictureFacts* facts;
            int width, height;
            Pixels pixels;
            std::string error;
            void Run() override {
                try {
                    pixels = Rasterise(*facts, width, height);
                } catch (const std::exception& e) {
                    error = e.what();
                }
            }
        };
        std::vector<std::shared_ptr<Drawing>> drawings;
        for (const int id : _missing) {
            auto drawing = std::make_shared<Drawing>();
            const Raster& raster = _rasters[size_t(id)];
            drawing->facts = &FactsOf(raster.picture);
            drawing->width = raster.width;
            drawing->height = raster.height;
            Workers::Start(drawing);
            drawings.push_back(std::move(drawing));
        }
        Workers::WaitForAll();
        for (size_t i = 0; i < drawings.size(); i++) {
            if (!drawings[i]->error.empty()) Log::Error("[Pictures] " + drawings[i]->error);
            _rasters[size_t(_missing[i])].place = atlas.Add(drawings[i]->pixels);
        }
        _missing.clear();
    }

    void Clear() {
        atlas.Clear();
        _rasters.clear();
        _pictures.clear();
        _letters.clear();
        _missing.clear();
    }

    Atlas atlas;

private:
    std::vector<Raster> _rasters;
    std::unordered_map<uint64_t, int> _pictures, _letters;
    std::vector<int> _missing;
};

class SdlPainter final : public Painter {
public:
    void Begin(Vec2 size) {
        corners.clear();
        batches.clear();
        _tints.assign(1, Colour{});
        _clips.assign(1, Rect{0, 0, size.x, size.y});
        SetTransform({});
    }

    void SetTransform(const Transform& toScreen) override {
        _transform = toScreen;
        const Vec2 scale = toScreen.ScaleOf();
        _scale = std::max(scale.x, scale.y);
        _isFlipped = toScreen.a * toScreen.d - toScreen.b * toScreen.c < 0;
        _isUpright = std::abs(toScreen.b) < 1e-5f && std::abs(toScreen.c) < 1e-5f;
    }
    const Transform& CurrentTransform() const override { return _transform; }
    void PushTint(Colour tint) override { _tints.push_back(_tints.back() * tint); }
    void PopTint() override { _tints.pop_back(); }
    void PushClip(const Rect& rect) override {
        const Vec2 c[]{_transform * Vec2{rect.x, rect.y}, _transform * Vec2{rect.Right(), rect.y},
                       _transform * Vec2{rect.x, rect.Bottom()}, _transform * Vec2{rect.Right(), rect.Bottom()}};
        const auto [left, right] = std::minmax({c[0].x, c[1].x, c[2].x, c[3].x});
        const auto [top, bottom] = std::minmax({c[0].y, c[1].y, c[2].y, c[3].y});
        _clips.push_back(Rect{left, top, right - left, bottom - top}.Cut(_clips.back()));
    }
    void PopClip() override { _clips.pop_back(); }

    void Draw(Picture picture, const Rect& to, Colour tint, bool isLight) override {
        DrawPiece(picture, to, {0, 0, 1, 1}, tint, isLight);
    }
    void DrawPiece(Picture picture, const Rect& to, const Rect& piece, Colour tint, bool isLight) override {
        if (!picture || IsOutside(to)) return;
        const Vec2 size = picture.Size();
        const Vec2 drawn{to.w / (piece.w * size.x), to.h / (piece.h * size.y)};
        const int raster = rasters.Find(picture, std::max(std::abs(drawn.x), std::abs(drawn.y)) * _scale);
        Quad(raster, to, {piece.x, piece.y}, {piece.Right(), piece.Bottom()}, Tint(tint, isLight));
    }
    void DrawNine(Picture picture, const Rect& to, Colour tint, bool isLight) override {
        if (!picture || IsOutside(to)) return;
        const auto edges = picture.Borders();
        const Vec2 size = picture.Size();
        if (edges[0] + edges[1] + edges[2] + edges[3] == 0) return Draw(picture, to, tint, isLight);
        // a target smaller than its borders shrinks all four alike
        const float shrink = std::min({1.0f, to.w / (edges[0] + edges[2]), to.h / (edges[1] + edges[3])});
        const int raster = rasters.Find(picture, _scale * shrink);
        const SDL_Color colour = Tint(tint, isLight);
        const float x[]{to.x, to.x + edges[0] * shrink, to.Right() - edges[2] * shrink, to.Right()};
        const float y[]{to.y, to.y + edges[1] * shrink, to.Bottom() - edges[3] * shrink, to.Bottom()};
        const float u[]{0, edges[0] / size.x, 1 - edges[2] / size.x, 1};
        const float v[]{0, edges[1] / size.y, 1 - edges[3] / size.y, 1};
        for (int row = 0; row < 3; row++)
            for (int column = 0; column < 3; column++) {
                const Rect part{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
                if (part.w > 0 && part.h > 0)
                    Quad(raster, part, {u[column], v[row]}, {u[column + 1], v[row + 1]}, colour, true);
            }
    }
    void DrawTriangles(std::span<const Vertex> vertices, Picture picture, bool isLight) override {
        int raster = -1;
        if (picture) {
            float scale = 0;  // the longest side against the piece of the picture that it shows
            for (size_t i = 0; i + 1 < vertices.size() && i < 3; i++) {
                const Vec2 shown = (vertices[i + 1].picture - vertices[i].picture) * picture.Size();
                if (shown.Length() > 1e-4f)
                    scale = std::max(scale, Distance(vertices[i].place, vertices[i + 1].place) / shown.Length());
            }
            raster = rasters.Find(picture, std::max(scale, 0.01f) * _scale);
        }
        for (size_t i = 0; i + 2 < vertices.size(); i += 3) {
            Corner triangle[3];
            for (size_t k = 0; k < 3; k++)
                triangle[k] = {_transform * vertices[i + k].place, Tint(vertices[i + k].colour, isLight),
                               vertices[i + k].picture};
            Triangle(raster, triangle[0], triangle[1], triangle[2]);
        }
    }
    void Draw(const TextLayout& layout, Vec2 at, Colour tint) override {
        const auto& text = static_cast<const SetText&>(layout);
        const float up = _isFlipped ? -1.0f : 1.0f;
        if (IsOutside(
                Rect{at.x, _isFlipped ? at.y - text.size.y : at.y, text.size.x, text.size.y}.Grown(text.style.size)))
            return;
        const auto pass = [&](float outline, float drop, const Colour* colour) {
            for (const SetLetter& letter : text.letters) {
                const float exact = letter.size * _scale;
                if (exact < 1) continue;
                const int step = exact > 96 ? 16 : exact > 48 ? 4 : exact > 24 ? 2 : 1;
                const int size = std::min(int(std::ceil(exact / float(step) - 0.01f)) * step, 400);
                const int id = rasters.FindLetter(letter.letter, letter.isBold, size, outline * float(size));
                const Raster& raster = rasters.At(id);
                if (!raster.place) continue;
                const float k = exact / float(size) / _scale;  // from the letter's pixels to ours
                Vec2 pen{at.x + letter.pen.x, at.y + up * (letter.pen.y + drop * letter.size)};
                if (_isUpright) {  // base lines stand on whole pixels
                    const float y = (_transform * pen).y;
                    pen.y += (std::round(y) - y) / _transform.d;
                }
                const Rect to{pen.x + raster.offset.x * k, pen.y + up * raster.offset.y * k, float(raster.width) * k,
                              float(raster.height) * k};
                const Rect upright = _isFlipped ? Rect{to.x, to.y - to.h, to.w, to.h} : to;
                Colour own =
                    letter.hasOwnColour ? letter.colour.WithAlpha(letter.colour.a * tint.a) : letter.colour * tint;
                if (colour) own = colour->WithAlpha(colour->a * own.a);
                Quad(id, upright, {0, 0}, {1, 1}, Tint(own, false));
            }
        };
        const Colour shadow = Ink.WithAlpha(0.55f);
        if (text.style.hasShadow) pass(0, 0.07f, &shadow);
        if (text.style.outline > 0) pass(text.style.outline, 0, &Ink);
        pass(0, 0, nullptr);
    }

    Rasters rasters;
    std::vector<Corner> corners;
    std::vector<Batch> batches;

private:
    SDL_Color Tint(Colour tint, bool isLight) const { return Premultiplied(tint * _tints.back(), isLight); }
    bool IsOutside(const Rect& rect) const {
        const Vec2 middle = _transform * rect.Centre();
        const float reach = rect.Size().Length() / 2 * _scale + 1;
        return _tints.back().a <= 0.002f ||
               !_clips.back().Overlaps({middle.x - reach, middle.y - reach, 2 * reach, 2 * reach});
    }
    void Quad(int raster, const Rect& r, Vec2 from, Vec2 to, SDL_Color colour, bool isSnapped = false) {
        if (_isFlipped) std::swap(from.y, to.y);
        Corner c[]{{_transform * Vec2{r.x, r.y}, colour, from},
                   {_transform * Vec2{r.Right(), r.y}, colour, {to.x, from.y}},
                   {_transform * Vec2{r.Right(), r.Bottom()}, colour, to},
                   {_transform * Vec2{r.x, r.Bottom()}, colour, {from.x, to.y}}};
        if (isSnapped && _isUpright)
            for (Corner& corner : c) corner.place = {std::round(corner.place.x), std::round(corner.place.y)};
        Triangle(raster, c[0], c[1], c[2]);
        Triangle(raster, c[0], c[2], c[3]);
    }
    void Triangle(int raster, const Corner& a, const Corner& b, const Corner& c) {
        if (raster == -2) return;
        const Rect& clip = _clips.back();
        const auto [left, right] = std::minmax({a.place.x, b.place.x, c.place.x});
        const auto [top, bottom] = std::minmax({a.place.y, b.place.y, c.place.y});
        if (right <= clip.x || left >= clip.Right() || bottom <= clip.y || top >= clip.Bottom()) return;
        if (batches.empty() || batches.back().raster != raster) batches.push_back({raster, corners.size(), 0});
        if (left >= clip.x && right <= clip.Right() && top >= clip.y && bottom <= clip.Bottom()) {
            corners.insert(corners.end(), {a, b, c});
        } else {
            _polygon.assign({a, b, c});
            Cut([&](const Corner& p) { return p.place.x - clip.x; });
            Cut([&](const Corner& p) { return clip.Right() - p.place.x; });
            Cut([&](const Corner& p) { return p.place.y - clip.y; });
            Cut([&](const Corner& p) { return clip.Bottom() - p.place.y; });
            for (size_t i = 2; i < _polygon.size(); i++)
                corners.insert(corners.end(), {_polygon[0], _polygon[i - 1], _polygon[i]});
        }
        batches.back().to = corners.size();
    }
    template <class Inside>
    void Cut(Inside inside) {
        _cut.clear();
        for (size_t i = 0; i < _polygon.size(); i++) {
            const Corner &from = _polygon[i], &to = _polygon[(i + 1) % _polygon.size()];
            const float a = inside(from), b = inside(to);
            if (a >= 0) _cut.push_back(from);
            if ((a >= 0) != (b >= 0)) _cut.push_back(Between(from, to, a / (a - b)));
        }
        _polygon.swap(_cut);
    }

    Transform _transform;
    float _scale = 1;
    bool _isFlipped = false, _isUpright = true;
    std::vector<Colour> _tints{{}};
    std::vector<Rect> _clips{{}};
    std::vector<Corner> _polygon, _cut;
};

class SdlScreen final : public Screen {
public:
    explicit SdlScreen(const ScreenOptions& options) {
        if (options.isHidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
        SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO)) Fail("no display can be opened");
        const uint32_t flags = options.isHidden ? 0u : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        _window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                                   options.height, flags);
        if (!_window) Fail("no window can be opened");
        _renderer = SDL_CreateRenderer(_window, -1, options.isHidden ? 0u : SDL_RENDERER_PRESENTVSYNC);
        if (!_renderer) Fail("nothing can be drawn");
        // one blend for everything: light is drawn by the same corners with alpha 0
        _blend = SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
                                            SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
                                            SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    }
    ~SdlScreen() override {
        FreeTextures();
        SDL_DestroyRenderer(_renderer);
        SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    Vec2 Size() const override {
        int width = 0, height = 0;
        SDL_GetRendererOutputSize(_renderer, &width, &height);
        return {float(width), float(height)};
    }
    void Resize(int width, int height) override { SDL_SetWindowSize(_window, width, height); }

    Painter& Begin(Colour clear) override {
        if (_painter.rasters.atlas.Pages().size() > MostPages) ForgetPictures();
        _painter.Begin(Size());
        _clear = clear;
        return _painter;
    }

    void End() override {
        const SDL_Color clear = Premultiplied(_clear, false);
        SDL_SetRenderDrawColor(_renderer, clear.r, clear.g, clear.b, 255);
        SDL_RenderClear(_renderer);
        _painter.rasters.MakeMissing();
        Upload();
        _calls = 0;
        int page = 0;
        size_t from = 0;
        auto& corners = _painter.corners;
        for (const Batch& batch : _painter.batches) {
            const Place* place = batch.raster >= 0 ? &_painter.rasters.At(batch.raster).place : nullptr;
            if (place && !*place) {  // could not be made
                for (size_t i = batch.from; i < batch.to; i++)
                    corners[i].colour = {0, 0, 0, 0}, corners[i].picture = Atlas::White;
                continue;
            }
            if (place && place->page != page) {
                Submit(from, batch.from, page);
                from = batch.from;
                page = place->page;
            }
            const Vec2 size = place ? place->to - place->from : Vec2{};
            for (size_t i = batch.from; i < batch.to; i++)
                corners[i].picture = place ? place->from + corners[i].picture * size : Atlas::White;
        }
        Submit(from, corners.size(), page);
        if (!SDL_GetCurrentVideoDriver() || std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen") {
            SDL_RenderPresent(_renderer);
        } else {
            SDL_RenderFlush(_renderer);
        }
    }

    void SaveShot(const std::string& path) override {
        const Vec2 size = Size();
        SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, int(size.x), int(size.y), 32, SDL_PIXELFORMAT_RGBA32);
        SDL_RenderReadPixels(_renderer, nullptr, SDL_PIXELFORMAT_RGBA32, surface->pixels, surface->pitch);
        for (int y = 0; y < surface->h; y++) {
            auto* row = static_cast<uint8_t*>(surface->pixels) + y * surface->pitch;
            for (int x = 0; x < surface->w; x++) row[4 * x + 3] = 255;
        }
        const int failed = IMG_SavePNG(surface, path.c_str());
        SDL_FreeSurface(surface);
        if (failed) throw std::runtime_error(Format("cannot save {0}: {1}", {path, SDL_GetError()}));
    }

    Colour PixelAt(Vec2 place) override {
        const Vec2 size = Size();
        const SDL_Rect one{int(place.x * (size.x - 1)), int(place.y * (size.y - 1)), 1, 1};
        uint8_t pixel[4]{};
        SDL_RenderReadPixels(_renderer, &one, SDL_PIXELFORMAT_RGBA32, pixel, 4);
        return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, 1};
    }

    int DrawCalls() const override { return _calls; }
    void ForgetPictures() override {
        _painter.rasters.Clear();
        FreeTextures();
    }
    SDL_Window* Window() override { return _window; }

private:
    [[noreturn]] static void Fail(const char* what) {
        throw std::runtime_error(Format("{0}: {1}", {what, SDL_GetError()}));
    }
    void FreeTextures() {
        for (SDL_Texture* texture : _textures) SDL_DestroyTexture(texture);
        _textures.clear();
    }
    void Upload() {
        auto& pages = _painter.rasters.atlas.Pages();
        for (size_t i = 0; i < pages.size(); i++) {
            Atlas::Page& page = pages[i];
            if (i >= _textures.size()) {
                SDL_Texture* texture = SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                                                         Atlas::Side, Atlas::Side);
                if (!texture) throw std::runtime_error(std::string("no room for pictures: ") + SDL_GetError());
                if (SDL_SetTextureBlendMode(texture, _blend)) Fail("this driver cannot add light");
                _textures.push_back(texture);
                page.changedFrom = 0;
                page.changedTo = Atlas::Side;
            }
            if (page.changedFrom >= page.changedTo) continue;
            const SDL_Rect rows{0, page.changedFrom, Atlas::Side, page.changedTo - page.changedFrom};
            SDL_UpdateTexture(_textures[i], &rows, page.rgba.data() + size_t(page.changedFrom) * Atlas::Side,
                              Atlas::Side * 4);
            page.changedFrom = Atlas::Side;
            page.changedTo = 0;
        }
    }
    void Submit(size_t from, size_t to, int page) {
        if (from == to) return;
        if (_textures.empty()) {  // plain colours only, before any picture
            _painter.rasters.FindLetter(U'.', false, 8, 0);
            Upload();
        }
        const Corner* first = _painter.corners.data() + from;
        SDL_RenderGeometryRaw(_renderer, _textures[size_t(page)], &first->place.x, sizeof(Corner), &first->colour,
                              sizeof(Corner), &first->picture.x, sizeof(Corner), int(to - from), nullptr, 0, 0);
        _calls++;
    }

    SDL_Window* _window = nullptr;
    SDL_Renderer* _renderer = nullptr;
    SDL_BlendMode _blend{};
    std::vector<SDL_Texture*> _textures;
    SdlPainter _painter;
    Colour _clear;
    int _calls = 0;
};
}  // namespace

std::unique_ptr<Screen> Screen::Open(const ScreenOptions& options) { return std::make_unique<SdlScreen>(options); }
