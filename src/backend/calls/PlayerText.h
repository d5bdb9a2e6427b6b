#pragma once
#include "engine/core/Text.h"

/// One line without control signs, cut after so many letters. Nothing in it is read as a mark, also where rich texts
/// are shown.
std::string PlainText(std::string_view written, size_t letters);

/// What another player wrote: a name, a line of chat. It is made harmless when a record is read, so every label may
/// show it.
template <size_t Letters>
class PlayerText {
public:
    PlayerText() = default;
    PlayerText(std::string_view written) : _text(PlainText(written, Letters)) {}
    operator std::string_view() const { return _text; }
    operator TextArg() const { return _text; }
    const std::string& ToText() const { return _text; }
    bool FromText(std::string_view written) {
        _text = PlainText(written, Letters);
        return true;
    }

private:
    std::string _text;
};
/// Of a player or a guild.
using PlayerName = PlayerText<18>;
