#pragma once
#include "engine/core/Random.h"

class Engine;
class Session;

/// Two fingers that tap and drag at random, mostly where something can be touched.
class Monkey {
public:
    /// `frame` lets one pass.
    Monkey(Engine& engine, uint64_t seed, std::function<void()> frame)
        : _engine(engine), _random(seed * 7919 + 5), _frame(std::move(frame)) {}
    void Touch();
    int touches = 0;

private:
    Engine& _engine;
    Random _random;
    std::function<void()> _frame;
};

/// For so many seconds of the game. Fails on error lines, and on a screen where nothing can be done.
int RunMonkey(Session& session, double seconds, uint64_t seed);
