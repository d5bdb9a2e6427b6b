#include "engine/play/Workbench.h"

#include <unistd.h>
#include <cstdio>
#include <ctime>
#include <filesystem>

#include "engine/play/Monkey.h"
#include "engine/play/Playtest.h"

namespace {
/// A playtest begins here, so that no run depends on the day.
constexpr int64_t FixedMoment = 1767607200000;

int64_t ParseMoment(const std::string& text) {
    std::tm moment{};
    const char* end = strptime(text.c_str(), "%Y-%m-%dT%H:%M:%S", &moment);
    if (!end || (*end && std::string_view(end) != "Z"))
        throw std::invalid_argument("--clock needs a moment like 2026-01-05T10:00:00Z");
    return int64_t(timegm(&moment)) * 1000;
}

struct Trial {
    explicit Trial(const Program& program);
    bool IsPlayedByItself() const { return !playtest.empty() || monkey > 0; }
    EngineOptions MakeOptions() const;
    PlaytestStart MakeStart() const;

    CommandLine line;
    std::string playtest, shots = ".";
    double monkey = 0;
    int fromLine = 0;
    uint64_t seed = 1;
    std::optional<int64_t> clock;
    bool isMeasured = false;
};

Trial::Trial(const Program& program) : line(program) {
    using Text = const std::string&;
    line.Add({"playtest", "FILE", "play from a script, without a window", [this](Text value) { playtest = value; }});
    line.Add({"monkey", "SECONDS", "tap and drag at random, without a window", [this](Text value) {
                  monkey = ParseDouble(value).value_or(0);
                  if (monkey <= 0) throw std::invalid_argument("--monkey needs a number of seconds");
              }});
    line.Add({"seed", "N", "the same dice every time",
              [this](Text value) { seed = uint64_t(ParseInt(value).value_or(1)); }});
    line.Add({"clock", "MOMENT", "start at 2026-01-05T10:00:00Z", [this](Text value) { clock = ParseMoment(value); }});
    line.Add({"shots", "DIR", "where pictures of a playtest go", [this](Text value) { shots = value; }});
    line.Add(
        {"profile", "", "print frame times, draw calls and memory at the end", [this](Text) { isMeasured = true; }});
    line.Add({"from-line", "N", "", [this](Text value) { fromLine = int(ParseInt(value).value_or(0)); }});
}

EngineOptions Trial::MakeOptions() const {
    EngineOptions options;
    options.dataFolder = line.data;
    options.seed = IsPlayedByItself() ? seed : uint64_t(Clock::DeviceNow());
    options.utcMilliseconds = clock.value_or(IsPlayedByItself() ? FixedMoment : Clock::DeviceNow());
    options.isPlaytest = IsPlayedByItself();
    options.language = line.language;
    options.extra = line.extra;
    return options;
}

PlaytestStart Trial::MakeStart() const {
    PlaytestStart start;
    start.file = playtest;
    start.fromLine = fromLine;
    start.shots = shots;
    start.arguments = {"--data", line.data, "--shots", shots};
    const auto add = [&](const std::string& name, const std::string& value) {
        start.arguments.insert(start.arguments.end(), {"--" + name, value});
    };
    if (line.size) add("size", Format("{0}x{1}", {int(line.size->x), int(line.size->y)}));
    if (!line.language.empty()) add("language", line.language);
    for (const auto& [name, value] : line.extra) add(name, value);
    if (isMeasured) start.arguments.emplace_back("--profile");
    return start;
}

/// The options in the first lines of a playtest.
std::vector<std::string> HeadOptions(const std::string& file) {
    std::vector<std::string> words;
    const auto text = Files::Read(file);
    if (!text) throw FileError("there is no playtest " + file);
    for (const std::string_view line : Split(*text, '\n')) {
        const std::string_view trimmed = Trim(line);
        if (!trimmed.empty() && !trimmed.starts_with('#')) break;
        if (trimmed.starts_with("# options:"))
            for (const std::string_view word : Split(trimmed.substr(10), ' '))
                if (!Trim(word).empty()) words.emplace_back(Trim(word));
    }
    return words;
}

/// Whoever plays there finds everything again as it was: DIR.before-20260105-100000.
void CopyAside(const std::string& folder) {
    if (Files::List(folder, ".gz").empty()) return;  // no save
    const std::time_t now = std::time(nullptr);
    char moment[40];
    std::strftime(moment, sizeof moment, ".before-%Y%m%d-%H%M%S", std::localtime(&now));
    const std::filesystem::path from = std::filesystem::canonical(folder);
    const std::string to = from.string() + moment;
    std::filesystem::copy(from, to,
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    std::printf("what %s held is kept in %s\n", from.c_str(), to.c_str());
}

int Play(const Program& program, Trial& trial) {
    std::unique_ptr<Screen> screen;
    if (!trial.IsPlayedByItself()) screen = OpenWindow(program, trial.line);
    Session session(program, trial.MakeOptions(), std::move(screen), trial.line.size.value_or(Vec2{1080, 1920}));
    session.isMeasured = trial.isMeasured;
    // layouts that were changed: what opens next is new
    const Subscription keys = session.engine.ui.keyPressed.Subscribe([&](const std::string& key) {
        if (key == "F5") session.engine.templates.Reload();
    });
    const int result = !trial.playtest.empty() ? RunPlaytest(session, trial.MakeStart())
                       : trial.monkey > 0      ? RunMonkey(session, trial.monkey, trial.seed)
                                               : RunWindow(session);
    if (trial.isMeasured) std::fputs(session.profile.Report(session.firstPictureMs).c_str(), stdout);
    return result;
}
}  // namespace

int RunWorkbench(int argc, char** argv, const Program& program) {
    const std::vector<std::string> words(argv + 1, argv + argc);
    bool isUnderstood = false;
    Trial trial(program);
    CommandLine& line = trial.line;
    try {
        for (size_t i = 0; i + 1 < words.size(); i++)
            if (words[i] == "--playtest") line.Read(HeadOptions(words[i + 1]));
        line.Read(words);
        if (line.asksForHelp) return line.PrintHelp(), 0;
        isUnderstood = true;
        if (trial.fromLine > 0) line.extra.Remove("save");  // by now there is a newer one

        std::string fresh;
        const bool isForeign = !line.data.empty() && trial.fromLine == 0;
        if (line.data.empty() && trial.IsPlayedByItself()) {
            fresh = std::filesystem::temp_directory_path() / "kestrium-play-XXXXXX";
            if (!mkdtemp(fresh.data())) throw std::runtime_error("no temporary folder can be made");
            line.data = fresh;
        }
        if (line.data.empty()) line.data = DataHome("kestrium-workbench");
        Files::MakeFolder(line.data);
        const Files::FolderLock lock(line.data);
        if (isForeign) CopyAside(line.data);
        const int result = Play(program, trial);
        if (!fresh.empty() && result == 0) Files::RemoveFolder(fresh);
        return result;
    } catch (const std::exception& error) {
        return TellWhyNot(program, error, isUnderstood && !trial.IsPlayedByItself());
    }
}
