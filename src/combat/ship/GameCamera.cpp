#include "combat/ship/GameCamera.h"

#include "engine/draw/Camera.h"

void CameraService::RegisterTarget(Object& target) { _target.emplace_back(target); }

void CameraService::UnregisterTarget(Object& target) {
    std::erase_if(_target, [&](const Ref<Object>& each) { return !each || each.Get() == &target; });
}

void CameraService::RegisterCameraContainer(Object& container, Camera& gameCamera) {
    _cameraContainer = container;
    _gameCamera = gameCamera;
}

void CameraService::UnregisterCameraContainer() {
    _cameraContainer = {};
    _gameCamera = {};
}

Camera* CameraService::GameCamera() const { return _gameCamera.Get(); }

Vec2 CameraService::GetTargetPosition() const {
    Vec2 sum;
    int count = 0;
    for (const Ref<Object>& target : _target)
        if (target) sum += target->WorldPosition(), count++;
    return count ? sum / float(count) : Vec2{};
}

Rect CameraService::GetTargetBounds() const {
    std::optional<Rect> bounds;
    for (const Ref<Object>& target : _target) {
        if (!target) continue;
        const Vec2 at = target->WorldPosition();
        if (!bounds) bounds = Rect{at.x, at.y, 0, 0};
        const float left = std::min(bounds->x, at.x), low = std::min(bounds->y, at.y);
        *bounds = {left, low, std::max(bounds->Right(), at.x) - left, std::max(bounds->Bottom(), at.y) - low};
    }
    return bounds.value_or(Rect{});
}

Vec2 CameraService::GetTargetPosition(const Rect& bounds, float padding) const {
    const Vec2 middle = bounds.Centre();
    const Camera* camera = _gameCamera.Get();
    if (!camera || _target.empty() || !_target.front()) return middle;
    const Vec2 at = _target.front()->WorldPosition();
    const Vec2 screen = camera->ScreenSize();
    const float half = camera->unitsHigh / 2;
    const Vec2 room{std::max(0.0f, half * screen.x / screen.y - padding), std::max(0.0f, half - padding)};
    return {std::clamp(middle.x, at.x - room.x, at.x + room.x), std::clamp(middle.y, at.y - room.y, at.y + room.y)};
}

Vec2 CameraService::GetCameraUp() const {
    const bool hasTarget = std::any_of(_target.begin(), _target.end(), [](const Ref<Object>& t) { return bool(t); });
    if (!hasTarget || !_worldCenter) return {0, 1};
    return (GetTargetPosition() - _worldCenter->WorldPosition()).Unit();
}
