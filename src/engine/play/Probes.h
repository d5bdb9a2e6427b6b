#pragma once
#include "engine/core/Json.h"

/// Named values and commands that features offer to whoever plays the game without hands.
///
///     probes.Add("ship", [this](std::string_view path) { return path == "health" ? Json(_ship.Health()) : Json(); });
///     expect ship.health > 0                          (a line of a playtest)
class Probes {
public:
    using Read = std::function<Json(std::string_view path)>;
    /// The first step of a path. The latest one of a name counts; scenes come and go.
    void Add(std::string name, Read read);
    void Remove(std::string_view name);
    /// Null for what nobody knows.
    Json Value(std::string_view path) const;

    /// A line's first word. It throws what is wrong with the line.
    using Command = std::function<void(std::string_view rest)>;
    void AddCommand(std::string name, Command command);
    /// False if nobody knows the word.
    bool Run(std::string_view word, std::string_view rest) const;

private:
    OrderedMap<std::string, Read> _values;
    OrderedMap<std::string, Command> _commands;
};
