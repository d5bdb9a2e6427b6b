#pragma once

/// What a popup is told when it opens; each feature derives its own.
struct PopupParameters {
    virtual ~PopupParameters() = default;
};
