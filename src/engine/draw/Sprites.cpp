#include "engine/draw/Sprites.h"

#include "engine/draw/Camera.h"
#include "engine/scene/Templates.h"

void Sprite::SetPicture(std::string_view name) { picture = name; }

Vec2 Sprite::Shape() const {
    if (size.y > 0) return size;
    const Vec2 own = _picture.Size();
    return {size.x, own.x > 0 ? size.x * own.y / own.x : size.x};
}

float Sprite::Reach() const {
    const float scale = std::max(std::abs(Owner().Scale().x), std::abs(Owner().Scale().y));
    return (std::max(size.x, size.y) * 0.75f + offset.Length()) * std::max(1.0f, scale) + 0.5f;
}

void Sprite::Flash(float seconds, Colour colour) {
    _flashUntil = _clock->GameTime() + double(seconds);
    _flash = colour;
}

void Sprite::Draw(Painter& painter) {
    if (_found != picture) _picture = Picture::Find(_found = picture);
    if (!_picture) return;
    const Vec2 shape = Shape();
    const float turned = angle + (turn != 0 ? float(std::fmod(_clock->GameTime() * double(turn), 360)) : 0);
    if (turned != 0 || offset != Vec2{})
        painter.SetTransform(painter.CurrentTransform() * Transform::Of(offset, turned, {1, 1}));
    const Rect to{-shape.x / 2, -shape.y / 2, shape.x, shape.y};
    const Rect piece = Mirrored(flipX, flipY);
    painter.DrawPiece(_picture, to, piece, tint, light);
    if (_flashUntil > _clock->GameTime()) painter.DrawPiece(_picture, to, piece, _flash, true);
}

void Streak::OnLateUpdate() {
    const double now = _clock->GameTime();
    const Vec2 place = Owner().WorldPosition();
    if (_points.empty() || Distance(_points.back().place, place) > width * 0.4f) _points.push_back({place, now});
    std::erase_if(_points, [&](const Point& point) { return point.time < now - double(length); });
}

void Streak::Draw(Painter& painter) {
    if (_points.size() < 2) return;
    const double now = _clock->GameTime();
    const Transform toScreen = painter.CurrentTransform() * Owner().ToWorld().Inverse();
    painter.SetTransform(toScreen);
    std::vector<Vertex> corners;
    const auto at = [&](size_t i) {
        const float share = 1 - float((now - _points[i].time) / double(length));
        const Vec2 way = _points[std::min(i + 1, _points.size() - 1)].place - _points[i ? i - 1 : 0].place;
        const Vec2 side = way.Unit().Turned(90) * (width / 2 * share);
        const Colour colour = tint.WithAlpha(tint.a * share);
        return std::pair{Vertex{_points[i].place + side, colour, {share, 0}},
                         Vertex{_points[i].place - side, colour, {share, 1}}};
    };
    for (size_t i = 0; i + 1 < _points.size(); i++) {
        const auto [a, b] = at(i);
        const auto [c, d] = at(i + 1);
        corners.insert(corners.end(), {a, b, c, b, d, c});
    }
    painter.DrawTriangles(corners, Picture::Find(picture), light);
}

void Particles::Emit(const Burst& burst, Vec2 at, Colour colour, std::optional<float> towards, float scale) {
    if (_pieces.size() > 1500) return;
    const auto between = [&](float a, float b) { return float(_random->Range(double(a), double(b))); };
    const Picture picture = Picture::Find(burst.picture);
    const Colour tint = ParseColour(burst.tint).value_or(colour);
    for (int i = 0; i < burst.pieces; i++) {
        const float way = towards ? *towards + between(-35, 35) : between(0, 360);
        const float speed = between(burst.speedFrom, burst.speedTo) * scale;
        const bool isStill = burst.speedTo <= 0;
        const bool isStreak = burst.picture == "streak" || burst.picture == "beam";
        _pieces.push_back({picture, at, Direction(way) * speed, 0, between(burst.lifeFrom, burst.lifeTo),
                           burst.sizeStart * scale, burst.sizeEnd * scale, isStreak ? way : between(0, 360),
                           isStill || isStreak ? 0 : between(-300, 300), tint, burst.light});
    }
}

void Particles::OnUpdate() {
    const float delta = float(_clock->Delta());
    for (Piece& piece : _pieces) {
        piece.age += delta;
        piece.place += piece.speed * delta;
        piece.speed *= std::exp(-2.6f * delta);
        piece.angle += piece.spin * delta;
    }
    std::erase_if(_pieces, [](const Piece& piece) { return piece.age >= piece.life; });
}

void Particles::Draw(Painter& painter) {
    const Transform toScreen = painter.CurrentTransform() * Owner().ToWorld().Inverse();
    for (const Piece& piece : _pieces) {
        const float share = piece.age / std::max(0.01f, piece.life);
        const float size = Lerp(piece.sizeStart, piece.sizeEnd, share);
        if (size <= 0.01f) continue;
        const Vec2 own = piece.picture.Size();
        const float high = own.x > 0 ? size * own.y / own.x : size;
        painter.SetTransform(toScreen * Transform::Of(piece.place, piece.angle, {1, 1}));
        const float alpha = share < 0.5f ? 1 : 2 - 2 * share;
        painter.Draw(piece.picture, {-size / 2, -high / 2, size, high}, piece.tint.WithAlpha(piece.tint.a * alpha),
                     piece.light);
    }
}

void RegisterDrawing() {
    Templates::Register<Camera>("camera");
    Templates::Register<Sprite>("sprite");
    Templates::Register<Streak>("streak");
    Templates::Register<Particles>("particles");
}
