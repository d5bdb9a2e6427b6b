#pragma once
#include <cstdint>
#include <vector>

class TimeBrake;

/// All the time there is. The frame moves it; tests move it by hand. Seconds, unless a name says otherwise.
class Clock {
public:
    /// Starts at the given moment of the device's wall clock, or at the real one.
    explicit Clock(int64_t utcMilliseconds = DeviceNow());

    /// Scaled: stands still while the game is paused.
    double GameTime() const { return _game; }
    double UnscaledTime() const { return _unscaled; }
    /// Steady time since the start; goes on while the window is hidden.
    double RealTime() const { return _real; }
    /// Of the current frame.
    double Delta() const { return _delta; }
    double UnscaledDelta() const { return _unscaledDelta; }

    /// How fast game time runs now, with all brakes.
    double TimeScale() const { return _scale * _brake * _pace; }
    /// Its speed while nobody brakes. Whoever wants to stop it for a while takes a TimeBrake.
    void SetTimeScale(double scale) { _scale = scale > 0 ? scale : 0; }

    /// Beside the game's own scale, for whoever tries it out: what stands still stays so.
    double Pace() const { return _pace; }
    void SetPace(double pace) { _pace = pace; }

    /// The device's wall clock; players can change it.
    int64_t UtcMilliseconds() const { return _utc; }
    int64_t UtcSeconds() const { return _utc / 1000; }
    /// What to add to UTC for the local time of that moment.
    int64_t LocalOffsetSeconds() const { return LocalOffsetSeconds(UtcSeconds()); }
    int64_t LocalOffsetSeconds(int64_t utcSeconds) const;
    void SetLocalOffset(int64_t seconds);

    /// A frame of this length passes. Long frames count as a quarter second of game time, so that nothing jumps.
    void Frame(double seconds);
    /// Time without frames: the window was hidden, or a test turns the device clock.
    void Sleep(double seconds);
    void MoveUtc(int64_t milliseconds) { _utc += milliseconds; }

    static int64_t DeviceNow();
    static constexpr double Step = 0.02;  // the length of a physics step; drill damage is dealt per step

private:
    friend class TimeBrake;
    void Brake();
    double _game = 0, _unscaled = 0, _real = 0, _delta = 0, _unscaledDelta = 0, _scale = 1, _brake = 1, _pace = 1,
           _rest = 0;
    int64_t _utc, _offset = INT64_MIN;
    std::vector<const TimeBrake*> _brakes;
};

/// Stops game time, or slows it down, for as long as it lives. Several may brake at once: the strongest counts, and
/// time goes on when the last has gone.
class TimeBrake {
public:
    explicit TimeBrake(Clock& clock, double scale = 0);
    ~TimeBrake();
    TimeBrake(const TimeBrake&) = delete;
    double Scale() const { return _scale; }
    void SetScale(double scale);

private:
    Clock& _clock;
    double _scale;
};
