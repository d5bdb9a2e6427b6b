#pragma once

class ICommandApplier;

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
class GameSettingsRepository : public IGameSettingsRepository {
public:
    explicit GameSettingsRepository(ICommandApplier& save) : _save(save) {}
    void SetMusicVolume(int value) override;
    void SetSfxVolume(int value) override;
    int GetMusicVolume() const override;
    int GetSfxVolume() const override;
    void SetButtonClicked(const std::string& buttonId) override;
    bool GetButtonClicked(const std::string& buttonId) const override;
    int GetCameraMode() const override;
    void SetCameraMode(int mode) override;

private:
    ICommandApplier& _save;
};
