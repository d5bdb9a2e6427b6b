#include "engine/sound/Sound.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include "engine/core/Files.h"

namespace {
constexpr int Channels = 32, Heights = 5;
}

struct Sound::State {
    struct Clip {
        Mix_Chunk* heights[Heights]{};
        std::vector<std::vector<uint8_t>> samples;
    };
    bool isOpen = false;
    std::unordered_map<std::string, Clip> clips;
    std::string music;
    Mix_Music* playing = nullptr;
    float effects = 1, musicVolume = 1, musicOwn = 1;

    /// The same sound, so many percent higher or lower: the mixer knows no pitch.
    static Mix_Chunk* Resample(const Mix_Chunk& from, double speed, std::vector<uint8_t>& samples) {
        const size_t frames = from.alen / 4;
        const size_t count = size_t(double(frames) / speed);
        samples.resize(count * 4);
        const auto* in = reinterpret_cast<const int16_t*>(from.abuf);
        auto* out = reinterpret_cast<int16_t*>(samples.data());
        for (size_t i = 0; i < count; i++) {
            const double at = double(i) * speed;
            const size_t a = std::min(size_t(at), frames - 1), b = std::min(a + 1, frames - 1);
            const double part = at - double(a);
            for (size_t c = 0; c < 2; c++)
                out[2 * i + c] = int16_t(double(in[2 * a + c]) * (1 - part) + double(in[2 * b + c]) * part);
        }
        return Mix_QuickLoad_RAW(samples.data(), uint32_t(samples.size()));
    }
    Clip* Load(const std::string& file, float pitchPercent) {
        const auto [found, isNew] = clips.emplace(file, Clip{});
        Clip& clip = found->second;
        if (isNew) {
            clip.heights[2] = Mix_LoadWAV(Assets::Path("sounds/" + file + ".ogg").c_str());
            if (!clip.heights[2]) Log::Warning(Format("[Sound] {0}: {1}", {file, Mix_GetError()}));
            if (clip.heights[2] && pitchPercent > 0 && clip.heights[2]->alen >= 8) {
                clip.samples.resize(Heights);
                for (int i = 0; i < Heights; i++)
                    if (i != 2)
                        clip.heights[i] = Resample(*clip.heights[2], 1 + double(pitchPercent) / 100 * (i - 2) / 2,
                                                   clip.samples[size_t(i)]);
            }
        }
        return clip.heights[2] ? &clip : nullptr;
    }
};

Sound::Sound(bool isSilent) : _state(std::make_unique<State>()) {
    if (isSilent) return;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) || Mix_OpenAudio(48000, AUDIO_S16SYS, 2, 1024)) {
        Log::Info(Format("[Sound] no sound: {0}", {SDL_GetError()}));
        return;
    }
    Mix_AllocateChannels(Channels);
    _state->isOpen = true;
}

Sound::~Sound() {
    if (!_state->isOpen) return;
    Mix_HaltChannel(-1);
    Mix_HaltMusic();
    if (_state->playing) Mix_FreeMusic(_state->playing);
    for (auto& [name, clip] : _state->clips)
        for (Mix_Chunk* chunk : clip.heights)
            if (chunk) Mix_FreeChunk(chunk);
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Sound::Play(const std::string& file, float volume, float pitchPercent, int pitch) {
    played.Raise(file);
    if (!_state->isOpen || _state->effects <= 0) return;
    State::Clip* clip = _state->Load(file, pitchPercent);
    if (!clip) return;
    Mix_Chunk* chunk = clip->heights[std::clamp(pitch, 0, Heights - 1)];
    const int channel = Mix_PlayChannel(-1, chunk ? chunk : clip->heights[2], 0);
    if (channel >= 0) Mix_Volume(channel, int(std::clamp(volume * _state->effects, 0.0f, 1.0f) * MIX_MAX_VOLUME));
}

void Sound::PlayMusic(const std::string& file, float volume, double fadeSeconds) {
    if (file == _state->music) return;
    _state->music = file;
    _state->musicOwn = volume;
    if (!_state->isOpen) return;
    if (_state->playing) Mix_HaltMusic(), Mix_FreeMusic(_state->playing);
    _state->playing = Mix_LoadMUS(Assets::Path("sounds/" + file + ".ogg").c_str());
    if (!_state->playing) return Log::Warning(Format("[Sound] {0}: {1}", {file, Mix_GetError()}));
    SetVolume(SoundGroup::Music, _state->musicVolume);
    Mix_FadeInMusic(_state->playing, -1, int(fadeSeconds * 1000));
}

void Sound::StopMusic(double fadeSeconds) {
    _state->music.clear();
    if (_state->isOpen) Mix_FadeOutMusic(int(fadeSeconds * 1000));
}

const std::string& Sound::Music() const { return _state->music; }

void Sound::SetVolume(SoundGroup group, float volume) {
    (group == SoundGroup::Music ? _state->musicVolume : _state->effects) = std::clamp(volume, 0.0f, 1.0f);
    if (_state->isOpen && group == SoundGroup::Music)
        Mix_VolumeMusic(int(std::clamp(_state->musicVolume * _state->musicOwn, 0.0f, 1.0f) * MIX_MAX_VOLUME));
}

void Sound::SetPaused(bool paused) {
    if (!_state->isOpen) return;
    if (paused)
        Mix_Pause(-1), Mix_PauseMusic();
    else
        Mix_Resume(-1), Mix_ResumeMusic();
}
