#pragma once

struct CloudSaveState {
    /// False while the save of another device may still replace this game. Until then, don't claim anything that the server
    /// gives only once: it would be lost with the replaced save.
    bool IsUpToDate = false;
};
