#pragma once
#include "engine/core/Text.h"

/// One line, or several, without control signs, cut after so many letters. Nothing in it is read as a mark, also where
/// rich texts are shown.
std::string PlainText(std::string_view written, size_t letters, bool hasLines = false);

/// What somebody else wrote: a name, a line of chat, a letter. It is made harmless when a record is read, so every
/// label may show it.
template <size_t Letters, bool HasLines = false>
class PlayerText {
public:
    PlayerText() = default;
    PlayerText(std::string_view written) : _text(PlainText(written, Letters, HasLines)) {}
    operator std::string_view() const { return _text; }
    operator TextArg() const { return _text; }
    const std::string& ToText() const { return _text; }
    bool FromText(std::string_view written) {
        _text = PlainText(written, Letters, HasLines);
        return true;
    }

private:
    std::string _text;
};
/// Of a player or a guild.
using PlayerName = PlayerText<18>;
using LetterTitle = PlayerText<60>;
using LetterText = PlayerText<3000, true>;
