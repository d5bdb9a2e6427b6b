#pragma once
#include "engine/scene/Object.h"

class Camera;

/// What the camera of a fight looks at. The first target is always the player's ship.
class CameraService {
public:
    /// The one that films the world outside of fights. It rests while a fight has its own.
    void RegisterCamera(Camera& camera);
    void RegisterTarget(Object& target);
    void UnregisterTarget(Object& target);
    void UnregisterTarget() { _target.clear(); }
    /// Up on the screen is away from it.
    void RegisterWorldCenter(Object& center) { _worldCenter = center; }
    void UnregisterWorldCenter() { _worldCenter = {}; }
    void RegisterCameraContainer(Object& container, Camera& gameCamera);
    void UnregisterCameraContainer();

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
