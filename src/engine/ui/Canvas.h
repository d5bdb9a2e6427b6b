#pragma once
#include "engine/ui/Element.h"

/// The sheet of glass in front of the world: 1080 wide on phones, 1920 high on squarer screens, where the sides stay
/// free. Its object's first element fills the safe area, or all of the screen with `coversAll`.
class Canvas : public Component {
public:
    static constexpr bool IsElement = true;
    static constexpr const char* ObjectTag = "Canvas";
    static constexpr Vec2 Reference{1080, 1920};

    /// Higher ones lie in front.
    int order = 0;
    bool coversAll = true;
    FIELDS(order, coversAll)

    void Inject(class Ui& ui);
    void OnCreated() override;
    void OnDestroyed() override;

    void MarkChanged() { _isChanged = true; }
    void Layout();
    void Draw(Painter& painter);
    /// In units, with the sides of squarer screens.
    Vec2 Size() const { return _size; }
    Transform ToScreen() const;
    std::vector<Element*> Elements() const;

private:
    class Ui* _ui = nullptr;
    Vec2 _size, _screen;
    Edges _safe;
    bool _isChanged = true;
};
