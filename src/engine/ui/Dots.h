#pragma once
#include "engine/ui/Labels.h"

/// A dot in the corner of a button. Free (red): something can be taken. Ad (violet): an ad brings a reward. Sale
/// (blue): something new can be bought.
enum class DotKind { None, Free, Ad, Sale };

inline void SetDot(Image& image, DotKind dot) {
    image.SetActive(dot != DotKind::None);
    if (dot != DotKind::None)
        image.SetPicture(dot == DotKind::Ad ? "dot_ad" : dot == DotKind::Sale ? "dot_sale" : "dot");
}
