#pragma once
#include <cstdio>
#include <cstdlib>
#include <functional>

#include "engine/core/Enum.h"
#include "engine/core/Text.h"

/// An option on a tool's command line, and the variable that it sets.
class Option {
public:
    /// `name` is "--seed", or "RUNS" for a value that is given without a name. A bool is a switch: it needs no value.
    template <class T>
    Option(const char* name, T& variable) : _name(name), _isSwitch(std::is_same_v<T, bool>) {
        _read = [&variable](std::string_view word) {
            const std::optional<T> value = ParseAs<T>(word);
            if (value) variable = *value;
            return value.has_value();
        };
    }
    template <class T>
    Option(const char* name, std::optional<T>& variable) : _name(name) {
        _read = [&variable](std::string_view word) { return (variable = ParseAs<T>(word)).has_value(); };
    }
    /// A list replaces the default. Its values are separated by commas, or the option is given several times.
    template <class T>
    Option(const char* name, std::vector<T>& list) : _name(name), _isList(true) {
        _read = [&list, isFirst = true](std::string_view words) mutable {
            if (std::exchange(isFirst, false)) list.clear();
            for (const std::string_view word : Split(words, ',')) {
                const std::optional<T> value = ParseAs<T>(word);
                if (!value) return false;
                list.push_back(*value);
            }
            return true;
        };
    }

private:
    friend void ReadOptions(int argc, char** argv, const char* usage, std::vector<Option> options);
    template <class T>
    static std::optional<T> ParseAs(std::string_view word) {
        if constexpr (std::is_same_v<T, bool>)
            return true;
        else if constexpr (NamedEnum<T>)
            return Parse<T>(word);
        else if constexpr (std::is_floating_point_v<T>)
            return ParseDouble(word);
        else if constexpr (std::is_integral_v<T>)
            return ParseInt(word);
        else
            return T(word);
    }
    bool HasName() const { return _name.starts_with("--"); }
    bool Matches(std::string_view word) const {
        return word.starts_with("--") ? word == _name : !HasName() && (_isList || !_isGiven);
    }
    std::string_view _name;
    bool _isSwitch = false, _isList = false, _isGiven = false;
    std::function<bool(std::string_view)> _read;  // returns false if the value is invalid
};

/// Sets the variables of the given options. Prints the usage and ends the program for --help or an invalid option.
inline void ReadOptions(int argc, char** argv, const char* usage, std::vector<Option> options) {
    const auto fail = [usage](const std::string& problem) {
        std::fprintf(stderr, "%s\n\n%s\n", problem.c_str(), usage);
        std::exit(2);
    };
    for (int i = 1; i < argc; i++) {
        const std::string word = argv[i];
        if (word == "--help") std::exit(std::puts(usage) < 0);
        const auto option = std::ranges::find_if(options, [&](const Option& each) { return each.Matches(word); });
        if (option == options.end()) fail("unknown option: " + word);
        if (option->HasName() && !option->_isSwitch && ++i == argc) fail(word + " needs a value");
        if (!option->_read(argv[i])) fail("invalid value: " + std::string(argv[i]));
        option->_isGiven = true;
    }
}
