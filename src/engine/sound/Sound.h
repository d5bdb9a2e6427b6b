#pragma once
#include <functional>
#include <string>

ENUM(SoundGroup, Effects, Music)

/// Plays files of assets/sounds, named with or without ".ogg". Without an audio device, and in playtests, everything
/// but the noise happens.
class Sound {
public:
    /// `isSilent`: no device is opened.
    explicit Sound(bool isSilent);
    ~Sound();
    Sound(const Sound&) = delete;

    /// `pitch`: a clip with a pitch range is heard in one of five heights, at random from 0 to 4; 2 is as recorded.
    /// When all voices are taken, the oldest gives way.
    void Play(const std::string& file, float volume = 1, float pitchPercent = 0, int pitch = 2);

    /// The present music fades out, then this one fades in. The same file goes on as it is. Music that is on its way
    /// out keeps its pace, so StopMusic(0.8) and PlayMusic(file, 1, 0.3) give each way its own length.
    void PlayMusic(const std::string& file, float volume = 1, double fadeSeconds = 0.8);
    void StopMusic(double fadeSeconds = 0.8);
    /// What is wanted, also while the one before fades out.
    const std::string& Music() const;
    /// Quieter behind a pause screen: a share of its volume.
    void DimMusic(float share, double fadeSeconds = 0.2);

    void SetVolume(SoundGroup group, float volume);
    float Volume(SoundGroup group) const;
    /// Silence at once; afterwards all goes on at the same place, and music fades in.
    void SetPaused(bool paused);
    /// Fades move once a frame.
    void Update(double seconds);

    /// Told for each clip, also when nothing can be heard.
    Subject<std::string> played;
    /// How often "Launch" was played so far; "CardPop" also counts CardPop_1 to CardPop_9.
    int CountOf(std::string_view name) const;
    /// What the mixer gets for the music now, 0 to 1.
    float MusicLevel() const;

private:
    struct State;
    std::unique_ptr<State> _state;
};
