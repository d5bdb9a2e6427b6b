#pragma once
#include "engine/play/Session.h"

/// What makes the engine a certain game.
struct Program {
    std::string title, version;
    /// Registers components, defines scenes, installs the project's services.
    std::function<void(Engine&)> setUp;
    /// Names shown by --help: further options with a value that the game itself reads from `engine.options.extra`.
    std::vector<std::pair<std::string, std::string>> moreOptions;
    /// Where to look for an option that this program does not know.
    std::string elsewhere;
};

/// Options of the command line: those of every program, and what is added to them.
class CommandLine {
public:
    struct Option {
        std::string name, value, about;                // as --help shows them; without a value it is a switch
        std::function<void(const std::string&)> read;  // throws what is wrong
    };
    explicit CommandLine(const Program& program);
    void Add(Option option) { _options.push_back(std::move(option)); }
    void Read(const std::vector<std::string>& words);
    void PrintHelp() const;

    std::string data, language;
    std::optional<Vec2> size;
    OrderedMap<std::string, std::string> extra;
    bool asksForHelp = false;

private:
    const Program& _program;
    std::vector<Option> _options;
};

/// Where this user's programs keep what stays, each in a folder of its own.
std::string DataHome(const std::string& folder);
int RunWindow(Session& session);
std::unique_ptr<Screen> OpenWindow(const Program& program, const CommandLine& line);
/// Tells it on the console, and in a window who started it there. Returns the exit code.
int TellWhyNot(const Program& program, const std::exception& error, bool inWindow);

/// For players: in a window, at the time of day that it is. Returns the exit code.
int RunProgram(int argc, char** argv, const Program& program);
