#pragma once
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

enum class LogLevel { Info, Warning, Error };

/// The game's log: to standard error, and to whoever listens. A line starts with its component: "[Save] written".
class Log {
public:
    static void Info(std::string_view line) { Write(LogLevel::Info, line); }
    static void Warning(std::string_view line) { Write(LogLevel::Warning, line); }
    static void Error(std::string_view line) { Write(LogLevel::Error, line); }
    /// May be called from any thread.
    static void Write(LogLevel level, std::string_view line);

    using Listener = std::function<void(LogLevel, std::string_view)>;
    /// Listeners hear lines of every thread, one at a time. The number ends the listening.
    static size_t Listen(Listener listener);
    static void EndListening(size_t listener);
    /// Lines below this level are not printed; listeners hear all.
    static void SetPrinted(LogLevel level);
    static LogLevel Printed();
};

/// Logs what is being handled, at the boundary where a handler, hook or task ended with an error.
/// `where` names that boundary. Call it inside a catch block only.
void LogCurrentError(std::string_view where) noexcept;

/// Collects warnings and errors while it lives; tests and playtests ask it.
class LogRecord {
public:
    LogRecord();
    ~LogRecord();
    LogRecord(const LogRecord&) = delete;
    size_t Count(LogLevel atLeast = LogLevel::Warning) const;
    bool Contains(std::string_view text) const;
    std::string Text() const;
    void Clear();

private:
    struct State;
    State* _state;
    size_t _listener;
};
