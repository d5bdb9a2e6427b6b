#pragma once

/// What a popup is told when it opens; each feature derives its own.
struct PopupParameters {
    virtual ~PopupParameters() = default;
    /// Tells, again and again, how long what it shows still stands. Empty if that has no end.
    virtual std::function<double()> SecondsLeft() const { return {}; }
};
