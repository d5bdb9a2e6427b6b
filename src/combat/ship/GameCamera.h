#pragma once
#include "engine/scene/Object.h"

class Camera;

/// What the camera of a fight looks at. The first target is always the player's ship.
class CameraService {
public:
    /// The one that films the world outside of fights. It rests while a fight has its own.
    void RegisterCamera(Camera& camera);
    Camera* DefaultCamera() const { return _camera.Get(); }
    void RegisterTarget(Object& target);
    void UnregisterTarget(Object& target);
    void UnregisterTarget() { _target.clear(); }
    /// Up on the screen is away from it.
    void RegisterWorldCenter(Object& center) { _worldCenter = center; }
    void UnregisterWorldCenter() { _worldCenter = {}; }
    void RegisterCameraContainer(Object& container, Camera& gameCamera);
    void UnregisterCameraContainer();

    /// Null outside of fights.
    Object* GetCameraContainer() const { return _cameraContainer.Get(); }
    Camera* GameCamera() const;
    bool HasMultipleTargets() const { return _target.size() > 1; }
    bool HasWorldCenter() const { return bool(_worldCenter); }
    /// The middle of all targets.
    Vec2 GetTargetPosition() const;
    /// Holds them all.
    Rect GetTargetBounds() const;
    /// The middle of the bounds, or as far from it as the first target needs to stay in sight.
    Vec2 GetTargetPosition(const Rect& bounds, float padding) const;
    Vec2 GetCameraUp() const;

private:
    void RestDefaultCamera(bool rests);
    std::vector<Ref<Object>> _target;
    Ref<Object> _worldCenter, _cameraContainer;
    Ref<Camera> _gameCamera, _camera;
};

/// Makes the camera of its object the default one.
class CameraLocator : public Component {
public:
    NEEDS(_cameraService)
    void OnCreated() override;

private:
    CameraService* _cameraService = nullptr;
};

ENUM(GameCameraMode, Close, Far, Dynamic)

/// How much the camera sees of a single ship: as the player has set it, or more the faster it flies.
class GameCameraZoomingBehaviour {
public:
    static constexpr float CloseZoom = 15, FarZoom = 20, ZoomSpeed = 1;  // half of the screen's height in units
    /// Throws for a mode that there is not.
    GameCameraZoomingBehaviour(GameCameraMode mode, Camera& camera);
    void Update(float delta);

private:
    static constexpr float MinZoom = 12, MaxZoom = 20, MaxSpeed = 25;
    const GameCameraMode _mode;
    Camera& _camera;
    Vec2 _lastPosition;
    std::array<float, 60> _speedFrames;  // a second of them: it breathes slowly
    size_t _speedFrameIndex = 0;
};

/// Follows the ship of a fight, a little ahead of it, and turns with its way around the planet until the fight is
/// decided. With several targets it shows them all.
class GameCameraController : public Component {
public:
    Camera* gameCamera = nullptr;
    Vec2 spawnPositionOffset{0, 10};  // where it begins, above the surface
    bool ignorePlanetRadius = false;
    float cameraRotationSpeed = 5, cameraMoveSpeed = 5, cameraZoomSpeed = 5, cameraZoomMin = 15, cameraZoomMax = 15,
          cameraPadding = 2;
    float lead = 0.3f, leadSpeed = 2.5f;  // seconds of flight that it looks ahead; how soon it notices a new course
    FIELDS(gameCamera, spawnPositionOffset, ignorePlanetRadius, cameraRotationSpeed, cameraMoveSpeed, cameraZoomSpeed,
           cameraZoomMin, cameraZoomMax, cameraPadding, lead, leadSpeed)
    NEEDS(_clock, _cameraService, _planets, _fight, _settings)
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

private:
    Vec2 FollowAll(float delta);
    Vec2 FollowOne(float delta);
    Clock* _clock = nullptr;
    CameraService* _cameraService = nullptr;
    class IPlanetModeService* _planets = nullptr;
    class FightEvents* _fight = nullptr;
    class IGameSettingsRepository* _settings = nullptr;
    std::optional<GameCameraZoomingBehaviour> _zoomingBehaviour;
    std::optional<Vec2> _lastTarget;
    Vec2 _ahead;
    Subscription _decided;
};
void RegisterGameCamera();
