#pragma once
#include <functional>
#include <string>

ENUM(SoundGroup, Effects, Music)

/// Plays files of assets/sounds. Without an audio device, and in playtests, everything but the noise happens.
class Sound {
public:
    /// `isSilent`: no device is opened.
    explicit Sound(bool isSilent);
    ~Sound();
    Sound(const Sound&) = delete;

    /// `pitch`: a clip with a pitch range is heard in one of five heights, at random from 0 to 4; 2 is as recorded.
    void Play(const std::string& file, float volume = 1, float pitchPercent = 0, int pitch = 2);
    /// Fades from the present music; the same file goes on as it is.
    void PlayMusic(const std::string& file, float volume = 1, double fadeSeconds = 0.8);
    void StopMusic(double fadeSeconds = 0.8);
    const std::string& Music() const;

    void SetVolume(SoundGroup group, float volume);
    void SetPaused(bool paused);
    /// Told for each clip, also when nothing can be heard.
    Subject<std::string> played;

private:
    struct State;
    std::unique_ptr<State> _state;
};
