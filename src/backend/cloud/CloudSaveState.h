#pragma once

struct CloudSaveState {
    /// False while the save of another device may still replace this game. Until then, don't claim anything that the server
    /// gives only once: it would be lost with the replaced save.
    /// True while the cloud can't be reached, or players would get no letters and prizes for as long.
    bool IsUpToDate = false;
};
