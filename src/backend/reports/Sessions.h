#pragma once
#include "app/shell/Scenes.h"

class ICommandApplier;

class ISessionTrackerRepository {
public:
    virtual ~ISessionTrackerRepository() = default;
    virtual int GetSessionCount() const = 0;
    virtual void SetSessionCount(int count) = 0;
    virtual bool IsFirstSessionDataEmpty() const = 0;
    virtual void SetFirstSessionData(int64_t timestamp, std::string version, bool isOlderUser) = 0;
};
class SessionTrackerRepository : public ISessionTrackerRepository {
public:
    explicit SessionTrackerRepository(ICommandApplier& save) : _save(save) {}
    int GetSessionCount() const override;
    void SetSessionCount(int count) override;
    bool IsFirstSessionDataEmpty() const override;
    void SetFirstSessionData(int64_t timestamp, std::string version, bool isOlderUser) override;

private:
    ICommandApplier& _save;
};

/// How often the game was started, and how often each scene since then.
class SessionTrackerService {
public:
    SessionTrackerService(ISessionTrackerRepository& repository, GameSceneHelper& scenes, Clock& clock)
        : _repository(repository), _scenes(scenes), _clock(clock) {}
    void Initialize();
    bool IsFirstSession() const { return _repository.GetSessionCount() == 1; }
    int GetSceneCount(const std::string& scene) const { return _sceneCount.Get(scene); }

private:
    ISessionTrackerRepository& _repository;
    GameSceneHelper& _scenes;
    Clock& _clock;
    OrderedMap<std::string, int> _sceneCount;
    Subscription _loaded;
};

class IPlayTimeTrackerRepository {
public:
    virtual ~IPlayTimeTrackerRepository() = default;
    virtual void AddPlayTime(int64_t playTime) = 0;
};
class PlayTimeTrackerRepository : public IPlayTimeTrackerRepository {
public:
    explicit PlayTimeTrackerRepository(ICommandApplier& save) : _save(save) {}
    void AddPlayTime(int64_t playTime) override;

private:
    ICommandApplier& _save;
};

/// Adds ten seconds for every ten that were played.
class PlayTimeTrackerService {
public:
    explicit PlayTimeTrackerService(IPlayTimeTrackerRepository& repository) : _repository(repository) {}
    static constexpr int UpdateIntervalInSeconds = 10;
    void Initialize();
    void Dispose() { _timer.End(); }

private:
    IPlayTimeTrackerRepository& _repository;
    Subscription _timer;
};
