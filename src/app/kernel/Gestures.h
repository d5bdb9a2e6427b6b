#pragma once
#include "engine/core/Maths.h"

/// One move of the finger; the delta is that of its last frame with y upwards, times are seconds.
struct GestureData {
    Vec2 startDelta, endDelta;
    double startTime = 0, endTime = 0;
};
ENUM(GestureDirection, Left, Right, Up, Down)

class GestureRecogniser {
public:
    virtual ~GestureRecogniser() = default;
    virtual bool IsGestureRecognised(const GestureData& data) const = 0;
    virtual GestureDirection ConsumeGesture(const GestureData& data) const = 0;
};

/// Mostly sideways, and quick: pages of a shop.
class SimpleHorizontalSwipe : public GestureRecogniser {
public:
    SimpleHorizontalSwipe(float minSwipeRatio, double maxSwipeDuration)
        : _minRatio(minSwipeRatio), _maxDuration(maxSwipeDuration) {}
    bool IsGestureRecognised(const GestureData& data) const override {
        const Vec2 d = data.endDelta;
        if (d.x == 0) return false;  // no side to go to
        return d.x / (d.x + d.y) >= _minRatio && data.endTime - data.startTime <= _maxDuration;
    }
    GestureDirection ConsumeGesture(const GestureData& data) const override {
        return data.endDelta.x > 0 ? GestureDirection::Right : GestureDirection::Left;
    }

private:
    float _minRatio;
    double _maxDuration;
};

/// Hands a gesture to the first recogniser that accepts it.
class GestureProcessor {
public:
    explicit GestureProcessor(std::vector<const GestureRecogniser*> recognisers)
        : _recognisers(std::move(recognisers)) {}
    bool IsGestureActive() const { return _data.has_value(); }
    void StartGesture(Vec2 delta, double now) { _data = GestureData{delta, {}, now, now}; }
    void EndGesture(Vec2 delta, double now) {
        if (!_data) return;
        _data->endDelta = delta;
        _data->endTime = now;
    }
    const GestureRecogniser* RecogniseGesture() const {
        if (_data)
            for (const auto* recogniser : _recognisers)
                if (recogniser->IsGestureRecognised(*_data)) return recogniser;
        return nullptr;
    }
    GestureDirection ConsumeGestureData(const GestureRecogniser& recogniser) {
        const GestureDirection direction = recogniser.ConsumeGesture(*_data);
        _data.reset();
        return direction;
    }

private:
    std::vector<const GestureRecogniser*> _recognisers;
    std::optional<GestureData> _data;
};
