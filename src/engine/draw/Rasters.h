#pragma once
#include "engine/draw/Atlas.h"

/// All pictures and letters that are being drawn, at the sizes at which they are drawn.
///
/// What is drawn for the first time is made before the frame is shown. While something grows or shrinks, the size
/// that is there already serves; the right one follows in the background as soon as the size stands still.
class Rasters {
public:
    /// With `isExact` every frame waits for all right sizes: for pictures that are kept.
    explicit Rasters(bool isExact = false) : _isExact(isExact) {}

    struct Raster {
        Place place;  // none where it could not be made
        Vec2 offset;  // letters only: from the pen to the top left corner
        int width = 0, height = 0;
        float size = 0;        // letters only: in pixels
        bool isReady = false;  // at the end of this frame
        int64_t lastUsed = 0;
        int times = 0;  // in that frame
    };
    static constexpr int Nothing = -2;  // too small to be seen
    const Raster& At(int id) const { return _rasters[size_t(id)]; }

    /// `scale`: device pixels for each of the picture's own; `atRest`: the same when nothing moves.
    int Find(Picture picture, float scale, float atRest);
    /// Makes it in the background, and keeps it for a frame that will need it at once.
    void Prepare(Picture picture, float scale);
    /// `size` in device pixels, `outline` in parts of it.
    int FindLetter(char32_t letter, bool isBold, float size, float atRest, float outline);

    /// Ids are good from here to the next call. Many draw calls in the last frame are a reason to tidy up.
    void BeginFrame(int lastCalls = 0);
    /// Afterwards every raster found in this frame has its place.
    void EndFrame();
    void Clear();

    Atlas atlas;

private:
    /// One size of a thing: made, or wanted for some frames.
    struct Size {
        float scale = 0;
        int id = -1;
        int64_t wantedSince = 0, lastWanted = 0;
    };
    using Sizes = std::vector<Size>;
    struct Work;

    int Choose(Sizes& sizes, float wanted, bool& isSettled);
    int AddSize(Sizes& sizes, float scale);
    void Start(Picture picture, float scale, int id, bool isNeededNow);
    void Take(Work& work);
    void Tidy();
    bool MoveTo(size_t pages, double filled, const std::vector<int>& latest);
    double AreaOf(int id) const;
    int Use(int id);

    bool _isExact;
    int64_t _frame = 1, _lastTidy = 0;
    int _newLetters = 0;
    std::vector<Raster> _rasters;
    std::vector<int> _free;
    std::unordered_map<uint64_t, Sizes> _pictures, _letters;
    std::shared_ptr<Work> _now;
    std::vector<std::shared_ptr<Work>> _later;
};
