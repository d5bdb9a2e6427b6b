#pragma once
#include "engine/ui/Scroll.h"

/// A long list of rows that differ in height, and exist only while they can be seen. How high a row is shows when it
/// comes into sight for the first time; nothing that is seen moves for it.
class RowList : public ScrollView {
public:
    float gap = 20, rowHeight = 120;  // the latter until a row was seen
    Edges padding;
    FIELDS_WITH(ScrollView, gap, rowHeight, padding)
    NEEDS_WITH(ScrollView, _templates, _services)

    /// The template of a row.
    using View = std::function<std::string_view(int index)>;
    using Fill = std::function<void(Object& row, int index)>;
    /// From its end. `fill` is called whenever a row comes into sight.
    void Show(int count, View view, Fill fill);
    /// More rows at the end. Whoever reads there goes on reading there.
    void Append(int count);
    /// The same rows, with new content.
    void Refresh();
    bool IsAtEnd() const { return Offset() >= Room() - 4; }
    void ScrollToEnd(float seconds = 0.25f);
    /// Null while it cannot be seen.
    Object* RowAt(int index) const;
    void OnDrag(Vec2 point) override;
    bool OnWheel(float steps) override;

protected:
    Vec2 ContentSize(float width) override;
    void Arrange() override;
    void Moved() override;

private:
    struct Shown {
        int index;
        std::string view;
        Object* object;
        bool isPlaced;
    };
    float RowWidth() const { return Size().x - padding.Sum().x; }
    /// Makes the row, if it is not there.
    float MeasureRow(int index);
    /// The rows that fill the view from the end upwards.
    void MeasureEnd();
    void Release(const Shown& shown);
    void Fit(bool isMoved);
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<float> _heights;  // below 0: not seen yet
    std::vector<Shown> _shown;
    OrderedMap<std::string, std::vector<Object*>> _spare;  // by template
    View _view;
    Fill _fill;
    float _width = 0;
    bool _standsAtEnd = true;
};
