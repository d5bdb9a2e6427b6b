#pragma once
#include "engine/draw/Drawable.h"

class Clock;
class Random;

/// Short-lived pieces in one list: thousands cost little, and nothing is made or destroyed.
class Pieces {
public:
    struct Piece {
        Picture picture;
        Vec2 place, speed;
        float life = 1, sizeStart = 1, sizeEnd = 0, angle = 0, spin = 0, drag = 0;
        Colour tint, tintEnd;
        bool isLight = false;
        float goesHome = 2;  // share of its life after which it flies to the target
        float age = 0;
        Vec2 turnedAt;
    };
    void Add(const Piece& piece) {
        if (_pieces.size() < 1500) _pieces.push_back(piece);
    }
    /// Returns how many came to their target.
    int Update(float delta, Vec2 gravity = {}, Vec2 target = {});
    void Draw(Painter& painter, const Transform& toScreen) const;
    void Clear() { _pieces.clear(); }
    size_t Count() const { return _pieces.size(); }

private:
    std::vector<Piece> _pieces;
};

/// One kind of piece that flies apart. Speeds and sizes in units.
struct Burst {
    std::string picture;
    int pieces = 1;
    float speedFrom = 0, speedTo = 0, lifeFrom = 0.3f, lifeTo = 0.3f, sizeStart = 1, sizeEnd = 0;
    std::string tint;
    bool light = false;
};

/// Where the sparks, rings and debris of a fight fly.
class Particles : public Drawable {
public:
    bool follows = false;  // pieces move with the object; places are then counted from it
    FIELDS(follows, order)
    NEEDS(_clock, _random)
    /// One of the effects in look.json: "explosion". Tints that are no colours there ("stone") take `colour`.
    /// `towards` narrows the spread to a cone around it.
    void Play(std::string_view effect, Vec2 at, Colour colour = {}, std::optional<float> towards = {}, float scale = 1);
    /// From now on its pictures are ready: no frame waits for them when it is played.
    void Prepare(std::string effect) { _prepared.push_back(std::move(effect)); }
    /// In several colours at once.
    void Play(std::string_view effect, Vec2 at, std::initializer_list<Colour> colours);
    void Emit(const Burst& burst, Vec2 at, Colour colour, std::optional<float> towards = {}, float scale = 1);
    void Clear() { _pieces.Clear(); }
    void OnUpdate() override;
    void Draw(Painter& painter) override;
    size_t Count() const { return _pieces.Count(); }

private:
    Clock* _clock = nullptr;
    Random* _random = nullptr;
    std::vector<std::string> _prepared;
    Pieces _pieces;
};

/// A source of pieces with all that can be set about it, for the world and for the interface. Ranges are written
/// "from,to"; lengths are units of where it is drawn.
class Fountain {
public:
    std::string picture = "glow_soft";
    bool light = false;
    int burst = 0, bursts = 1;  // so many pieces at once, so many times
    float burstGap = 0.1f;
    float rate = 0;  // pieces a second
    float duration = 1;
    bool loops = false, playsAtOnce = true;
    Vec2 life{0.5f, 0.5f}, speed, pieceSize{1, 1}, spin;
    float growth = 1;                   // size at the end of a life
    float spread = 360;                 // degrees around its own x axis
    float radius = 0;                   // pieces begin inside this circle
    float drag = 0;                     // share of the speed lost in a second
    Vec2 gravity;                       // speed gained in a second
    Colour tint, tintEnd{0, 0, 0, -1};  // alpha below 0: the same, fading
    Vec2 target;                        // where pieces fly at last
    float homing = 2;                   // share of a life after which they do; above 1 never
    FIELDS(picture, light, burst, bursts, burstGap, rate, duration, loops, playsAtOnce, life, speed, pieceSize, spin,
           growth, spread, radius, drag, gravity, tint, tintEnd, target, homing)

    /// From the beginning; what flies already flies on.
    void Play() { _time = 0, _burstsDone = 0, _owed = 0, _isPlaying = true; }
    void Stop() { _isPlaying = false; }
    void Clear() { _pieces.Clear(); }
    /// Pieces still to come.
    bool IsPlaying() const { return _isPlaying; }
    /// Nothing to be seen any more.
    bool IsOver() const { return !_isPlaying && _pieces.Count() == 0; }
    size_t Count() const { return _pieces.Count(); }
    /// A piece came to the target.
    Subject<> arrived;

protected:
    /// `source` leads from the source to where the pieces are.
    void Run(float delta, const Transform& source, Random& random);
    Pieces _pieces;

private:
    void Emit(const Transform& source, Random& random);
    float _time = 0, _owed = 0;
    int _burstsDone = 0;
    bool _isPlaying = false;
};

/// A fountain in the world. With `follows` its pieces move with it.
class Emitter : public Drawable, public Fountain {
public:
    bool follows = false;
    FIELDS_WITH(Fountain, follows, order)
    NEEDS(_clock, _random)
    void OnEnabled() override;
    void OnUpdate() override;
    void Draw(Painter& painter) override;

private:
    Clock* _clock = nullptr;
    Random* _random = nullptr;
};
