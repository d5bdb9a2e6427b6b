#pragma once
#include "engine/draw/Screen.h"
#include "engine/Engine.h"
#include "engine/play/Profile.h"

struct Program;

/// One running game with its picture, moved frame by frame. Windows, scripts and random taps all drive this.
class Session {
public:
    Session(const Program& program, EngineOptions options, std::unique_ptr<Screen> screen, Vec2 size);
    ~Session();

    /// `draws`: a picture is made of it.
    void Frame(double seconds, bool draws);
    /// Draws the present moment and saves it.
    void Shot(const std::string& path);
    /// As a phone does it: focus goes, pause comes, what is being written is written.
    void Leave();

    Engine engine;
    std::unique_ptr<Screen> screen;
    Profile profile;
    double firstPictureMs = 0;
    bool isMeasured = false;  // keeps the times of all frames, and draws those of scripts too

private:
    void OpenHidden();
    void Draw(bool isSeen);
    Vec2 _size;
};
