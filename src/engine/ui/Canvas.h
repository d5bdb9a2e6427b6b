#pragma once
#include "engine/ui/Element.h"

/// The sheet of glass in front of the world: 1080 wide on phones, 1920 high on squarer screens, where the sides stay
/// free. Its elements fill all of the screen, or only the safe area.
///
/// With `inWorld` it stands in the world instead, for bars and texts above ships: upright over its object's place, as
/// large as its content, 64 of its units to one of the world.
class Canvas : public Component {
public:
    static constexpr bool IsElement = true;
    static constexpr const char* ObjectTag = "Canvas";
    /// The tag of objects whose size stands, like cards in a list: a change inside lays out nothing else.
    static constexpr const char* PieceTag = "Card";
    static constexpr Vec2 Reference{1080, 1920};
    static constexpr float UnitsInWorld = 64;

    /// Higher ones lie in front. Those in the world lie behind all others.
    int order = 0;
    bool coversAll = true;
    bool inWorld = false;
    Vec2 lift;  // of one in the world: from its object's place, in its units, whichever way the object turns
    FIELDS(order, coversAll, inWorld, lift)

    void Inject(class Ui& ui);
    void OnCreated() override;
    void OnDestroyed() override;

    void MarkChanged() { _isChanged = true; }
    void MarkChanged(Object& piece);
    void Layout();
    void Draw(Painter& painter);
    /// In units, with the sides of squarer screens.
    Vec2 Size() const { return _size; }
    Transform ToScreen() const;
    std::vector<Element*> Elements() const;

private:
    void LayoutAll();
    class Ui* _ui = nullptr;
    Vec2 _size, _screen;
    Edges _safe;
    std::vector<Ref<Object>> _pieces;  // changed ones
    int _texts = -1;
    bool _isChanged = true;
};
