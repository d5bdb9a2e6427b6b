#pragma once
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Vec2;
struct Colour;

/// A value for a placeholder. Numbers print as short as they can be read back.
class TextArg {
public:
    TextArg(std::string_view text) : _text(text) {}
    TextArg(const std::string& text) : _text(text) {}
    TextArg(const char* text) : _text(text) {}
    TextArg(int number) : TextArg(int64_t(number)) {}
    TextArg(unsigned number) : TextArg(uint64_t(number)) {}
    TextArg(int64_t number);
    TextArg(uint64_t number);
    TextArg(double number);
    std::string_view Text() const { return _text; }

private:
    std::string _text;
};

/// "{0} of {1}": placeholders by number. One without a value stays as it is, as do braces around anything else.
std::string Format(std::string_view pattern, std::initializer_list<TextArg> values);

/// The shortest text that reads back as the same number.
std::string ToText(double number);
/// With a fixed number of decimals.
std::string ToText(double number, int decimals);

/// Whole texts only: "12 " and "12a" are no numbers.
std::optional<double> ParseDouble(std::string_view text);
std::optional<int64_t> ParseInt(std::string_view text);
/// "#RRGGBB", "#RRGGBBAA", or a name given by NameColour: "ember".
std::optional<Colour> ParseColour(std::string_view text);
void NameColour(std::string_view name, const Colour& colour);
/// "12,34", or one number for both.
std::optional<Vec2> ParseVec2(std::string_view text);

std::string_view Trim(std::string_view text);
/// Splits at every separator; an empty text gives no pieces.
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string ReplaceAll(std::string text, std::string_view what, std::string_view by);
/// Latin and Cyrillic letters.
std::string ToLower(std::string_view text);
/// ASCII letters only.
std::string ToUpper(std::string_view text);

/// The next letter of a UTF-8 text, moving `at` behind it. Broken bytes read as U+FFFD, one at a time.
char32_t NextLetter(std::string_view text, size_t& at);
void AppendLetter(std::string& text, char32_t letter);
size_t LetterCount(std::string_view text);
