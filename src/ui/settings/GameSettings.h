#pragma once

class IGameSettingsRepository {
public:
    virtual ~IGameSettingsRepository() = default;
    virtual void SetMusicVolume(int value) = 0;  // 0 to 100
    virtual void SetSfxVolume(int value) = 0;
    virtual int GetMusicVolume() const = 0;
    virtual int GetSfxVolume() const = 0;
    virtual void SetButtonClicked(const std::string& buttonId) = 0;
    virtual bool GetButtonClicked(const std::string& buttonId) const = 0;
    /// 0 close, 1 far, 2 by what is around.
    virtual int GetCameraMode() const = 0;
    virtual void SetCameraMode(int mode) = 0;
};
