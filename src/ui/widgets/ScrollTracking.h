#pragma once
#include "engine/motion/Tweens.h"
#include "engine/ui/Scroll.h"

/// For vertical lists whose rows stand for steps on a way: planets, milestones, levels of a pass.
namespace ScrollRectExtensions {
/// Scrolls until a line of the row stands at a line of the view. `pivotFactor`: 1 is the row's upper edge, 0 its lower
/// one; `alignmentFactor`: 0 is the view's upper edge, 1 its lower one. At once, with an empty tween, for a duration
/// of 0.
Tween ScrollTo(Tweens& tweens, ScrollView& list, Element& row, float duration = 0, float alignmentFactor = 0,
               float pivotFactor = 1);
/// The row's upper edge has reached that of the view.
bool IsTopPastViewport(const ScrollView& list, const Element& row);
/// With each scrolling, tells the last of these rows that has reached the top; before any has, the first.
Subscription EnableScrollTracking(ScrollView& list, std::vector<Element*> rows, Subject<Element*>& onTargetDisplayed);
}  // namespace ScrollRectExtensions
