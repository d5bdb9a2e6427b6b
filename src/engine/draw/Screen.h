#pragma once
#include "engine/draw/Painter.h"

struct SDL_Window;

struct ScreenOptions {
    int width = 540, height = 960;
    bool isHidden = false;  // no window: pictures only
    bool isExact = true;    // hidden: each picture waits until all in it have their right size; a window never does
    std::string title = "Kestrium";
};

/// The window, or a hidden surface of the same kind. The game runs without one too; then nothing is drawn.
class Screen {
public:
    /// Throws std::runtime_error with the reason when there is neither display nor driver.
    static std::unique_ptr<Screen> Open(const ScreenOptions& options);
    virtual ~Screen() = default;

    /// In device pixels.
    virtual Vec2 Size() const = 0;
    virtual void Resize(int width, int height) = 0;
    /// Everything drawn between the two is one frame. Pictures and letters that are new in it are made before it is
    /// shown, on all cores.
    virtual Painter& Begin(Colour clear) = 0;
    /// `isSeen`: false does all but fill the pixels, for who only measures.
    virtual void End(bool isSeen = true) = 0;
    /// The last frame as a PNG file.
    virtual void SaveShot(const std::string& path) = 0;
    /// Of the last frame, 0 … 1 from the top left; for tests.
    virtual Colour PixelAt(Vec2 place) = 0;
    /// Of the last frame.
    virtual int DrawCalls() const = 0;
    virtual SDL_Window* Window() = 0;
};
