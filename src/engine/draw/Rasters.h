#pragma once
#include "engine/draw/Atlas.h"
#include "engine/draw/Pictures.h"

/// All pictures and letters that are being drawn, at the sizes at which they are drawn.
///
/// No frame waits for a large picture: what is drawn for the first time begins as a small sketch, and the right size
/// follows in the background. While something grows or shrinks, the size that is there already serves, and the right
/// one follows as soon as it stands still.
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
    };
    static constexpr int Nothing = -2;  // too small to be seen
    const Raster& At(int id) const { return _rasters[size_t(id)]; }

    /// `scale`: device pixels for each of the picture's own; `atRest`: the same when nothing moves.
    int Find(Picture picture, float scale, float atRest);
    /// Makes it in the background, and keeps it for a frame that will need it at once.
    void Prepare(Picture picture, float scale);
    /// `size` in device pixels, `outline` in parts of it.
    int FindLetter(char32_t letter, bool isBold, float size, float atRest, float outline);

    /// Ids are good from here to the next call.
    void BeginFrame();
    /// Afterwards every raster found in this frame has its place.
    void EndFrame();
    void Clear();

    size_t PageCount() const { return _atlas.PageCount(); }
    /// What the screen's side does not have yet, each at its place.
    struct Upload {
        Place place;
        Pixels pixels;
    };
    std::vector<Upload> uploads;

private:
    /// One size of a thing: made, or wanted for some frames.
    struct Size {
        float scale = 0;
        int id = -1;
        int64_t wantedSince = 0, lastWanted = 0;
    };
    using Sizes = std::vector<Size>;
    struct Work;

    int Choose(Sizes& sizes, float wanted, bool& isSettled, int* poor = nullptr);
    int AddSize(Sizes& sizes, float scale);
    int Sketch(Picture picture, Sizes& sizes);
    void Start(Picture picture, float scale, int id, bool isNeededNow);
    void Take(Work& work);
    void Put(int id, Pixels pixels);
    Place FindRoom(int width, int height);
    bool ForgetOldest();
    void LeaveFurtherPages();
    template <class IsGone>
    void Forget(IsGone isGone);
    int Use(int id);

    bool _isExact;
    int64_t _frame = 1;
    int _newLetters = 0;
    std::vector<Raster> _rasters;
    std::vector<int> _free;
    std::unordered_map<uint64_t, Sizes> _pictures, _letters;
    std::shared_ptr<Work> _now;
    std::vector<std::shared_ptr<Work>> _later;
    Atlas _atlas;
};
