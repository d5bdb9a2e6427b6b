#include "engine/play/Program.h"

#include <SDL.h>
#include <unistd.h>
#include <cstdio>
#include <ctime>

#include "engine/core/Files.h"
#include "engine/play/Playtest.h"

namespace {
using SteadyClock = std::chrono::steady_clock;
const SteadyClock::time_point Started = SteadyClock::now();
double SinceMs(SteadyClock::time_point from) {
    return std::chrono::duration<double, std::milli>(SteadyClock::now() - from).count();
}
/// Of the main thread: what others do on the same machine does not count.
double WorkedMs() {
    timespec worked{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
    return double(worked.tv_sec) * 1e3 + double(worked.tv_nsec) / 1e6;
}
}  // namespace

// ---- a session

Session::Session(const Program& program, EngineOptions options, std::unique_ptr<Screen> shown, Vec2 size)
    : engine(std::move(options)), screen(std::move(shown)), _size(size) {
    engine.ui.SetScreen(_size);
    program.setUp(engine);
}

Session::~Session() = default;

void Session::Frame(double seconds, bool draws) {
    Profile::Frame frame;
    const double begun = WorkedMs();
    engine.Frame(seconds);
    if (engine.scenes.failure) std::rethrow_exception(std::exchange(engine.scenes.failure, nullptr));
    const double moved = WorkedMs();
    engine.ui.Layout();
    const double laidOut = WorkedMs();
    frame.simulation = moved - begun;
    frame.interface = laidOut - moved;
    if (draws || isMeasured) {
        OpenHidden();
        Draw();
        frame.drawing = WorkedMs() - laidOut;
        frame.drawCalls = screen->DrawCalls();
    }
    if (isMeasured) profile.Add(frame);
}

void Session::Draw() {
    if (screen->Size() != _size) engine.ui.SetScreen(_size = screen->Size());
    Painter& painter = screen->Begin(Colour::Hex(0x0A1322));
    engine.DrawWorld(painter, _size);
    engine.ui.Draw(painter);
    screen->End();
    if (firstPictureMs == 0) firstPictureMs = SinceMs(Started);
}

void Session::OpenHidden() {
    if (screen) return;
    ScreenOptions options;
    options.width = int(_size.x);
    options.height = int(_size.y);
    options.isHidden = true;
    options.isExact = !isMeasured;  // as a window draws
    screen = Screen::Open(options);
}

void Session::Shot(const std::string& path) {
    OpenHidden();
    Draw();
    screen->SaveShot(path);
}

void Session::Leave() {
    engine.Quit();
    Workers::WaitForAll();
}

// ---- the command line

namespace {
struct Arguments {
    std::string data, playtest, shots = ".", language, error;
    double monkey = 0;
    int fromLine = 0;
    uint64_t seed = 1;
    std::optional<int64_t> clock;
    Vec2 size{1080, 1920};
    bool hasSize = false, profile = false, help = false;
    OrderedMap<std::string, std::string> extra;
};

std::optional<int64_t> ParseMoment(const std::string& text) {
    std::tm moment{};
    const char* end = strptime(text.c_str(), "%Y-%m-%dT%H:%M:%S", &moment);
    if (!end || (*end && std::string_view(end) != "Z")) return {};
    return int64_t(timegm(&moment)) * 1000;
}

/// Options from the command line, or from the first lines of a playtest.
void Read(const std::vector<std::string>& words, const Program& program, Arguments& to) {
    for (size_t i = 0; i < words.size(); i++) {
        const std::string& word = words[i];
        const auto value = [&]() -> std::string {
            if (i + 1 < words.size()) return words[++i];
            to.error = word + " needs a value";
            return {};
        };
        if (word == "--help") {
            to.help = true;
        } else if (word == "--profile") {
            to.profile = true;
        } else if (word == "--data") {
            to.data = value();
        } else if (word == "--playtest") {
            to.playtest = value();
        } else if (word == "--shots") {
            to.shots = value();
        } else if (word == "--language") {
            to.language = value();
        } else if (word == "--from-line") {
            to.fromLine = int(ParseInt(value()).value_or(0));
        } else if (word == "--monkey") {
            to.monkey = ParseDouble(value()).value_or(0);
            if (to.monkey <= 0) to.error = "--monkey needs a number of seconds";
        } else if (word == "--seed") {
            to.seed = uint64_t(ParseInt(value()).value_or(1));
        } else if (word == "--clock") {
            to.clock = ParseMoment(value());
            if (!to.clock) to.error = "--clock needs a moment like 2026-01-05T10:00:00Z";
        } else if (word == "--size") {
            const std::string text = value();
            const auto size = ParseVec2(ReplaceAll(text, "x", ","));
            if (!size || size->x < 100 || size->y < 100 || size->x > 8000 || size->y > 8000)
                to.error = "--size needs a size like 1080x1920";
            else
                to.size = *size, to.hasSize = true;
        } else {
            const auto known = std::find_if(program.moreOptions.begin(), program.moreOptions.end(),
                                            [&](const auto& option) { return "--" + option.first == word; });
            if (known == program.moreOptions.end())
                to.error = "unknown option " + word;
            else
                to.extra[known->first] = value();
        }
    }
}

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

void PrintHelp(const Program& program) {
    std::printf(
        "%s %s\n"
        "  --data DIR          where saves and settings are kept\n"
        "  --size 1080x1920    of the window or picture\n"
        "  --playtest FILE     play from a script, without a window\n"
        "  --monkey SECONDS    tap and drag at random, without a window\n"
        "  --language German   as if the system spoke it\n"
        "  --seed N            the same dice every time\n"
        "  --clock MOMENT      start at 2026-01-05T10:00:00Z\n"
        "  --shots DIR         where pictures of a playtest go\n"
        "  --profile           print frame times, draw calls and memory at the end\n",
        program.title.c_str(), program.version.c_str());
    for (const auto& [name, about] : program.moreOptions) std::printf("  --%-17s %s\n", name.c_str(), about.c_str());
}

std::string HomeFolder() {
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/kestrium";
    const char* home = std::getenv("HOME");
    return std::string(home && *home ? home : ".") + "/.local/share/kestrium";
}

const char* KeyName(SDL_Keycode key) {
    switch (key) {
        case SDLK_BACKSPACE: return "Backspace";
        case SDLK_DELETE: return "Delete";
        case SDLK_LEFT: return "Left";
        case SDLK_RIGHT: return "Right";
        case SDLK_HOME: return "Home";
        case SDLK_END: return "End";
        case SDLK_RETURN:
        case SDLK_KP_ENTER: return "Enter";
        case SDLK_ESCAPE: return "Escape";
        default: return nullptr;
    }
}

int RunWindow(Session& session, Engine& engine) {
    SDL_Window* window = session.screen->Window();
    int width = 1, height = 1;
    auto last = SteadyClock::now();
    bool isRunning = true;
    const auto quit = engine.app.quit.Subscribe([&] { isRunning = false; });
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // fingers speak for themselves
    const auto placeOf = [&](const SDL_TouchFingerEvent& event) {
        return Vec2{event.x, event.y} * session.screen->Size();
    };
    const auto numberOf = [](const SDL_TouchFingerEvent& event) { return event.fingerId + 1; };  // 0 is the mouse
    while (isRunning) {
        SDL_GetWindowSize(window, &width, &height);
        const float toPixels = session.screen->Size().x / float(std::max(1, width));
        for (SDL_Event event; SDL_PollEvent(&event);) {
            switch (event.type) {
                case SDL_QUIT: engine.Quit(); break;
                case SDL_WINDOWEVENT:
                    if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) engine.SetFocus(true);
                    if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) engine.SetFocus(false), engine.ui.Cancel();
                    if (event.window.event == SDL_WINDOWEVENT_MINIMIZED || event.window.event == SDL_WINDOWEVENT_HIDDEN)
                        engine.SetFocus(false), engine.SetPaused(true);
                    if (event.window.event == SDL_WINDOWEVENT_RESTORED || event.window.event == SDL_WINDOWEVENT_SHOWN)
                        engine.SetPaused(false), engine.SetFocus(true);
                    break;
                case SDL_FINGERDOWN: engine.ui.Down(placeOf(event.tfinger), numberOf(event.tfinger)); break;
                case SDL_FINGERMOTION: engine.ui.Move(placeOf(event.tfinger), numberOf(event.tfinger)); break;
                case SDL_FINGERUP: engine.ui.Up(placeOf(event.tfinger), numberOf(event.tfinger)); break;
                case SDL_MOUSEBUTTONDOWN:
                    if (event.button.button == SDL_BUTTON_LEFT)
                        engine.ui.Down(Vec2{float(event.button.x), float(event.button.y)} * toPixels);
                    break;
                case SDL_MOUSEMOTION:
                    engine.ui.Move(Vec2{float(event.motion.x), float(event.motion.y)} * toPixels);
                    break;
                case SDL_MOUSEBUTTONUP:
                    if (event.button.button == SDL_BUTTON_LEFT)
                        engine.ui.Up(Vec2{float(event.button.x), float(event.button.y)} * toPixels);
                    break;
                case SDL_MOUSEWHEEL: {
                    int x = 0, y = 0;
                    SDL_GetMouseState(&x, &y);
                    engine.ui.Wheel(Vec2{float(x), float(y)} * toPixels, float(event.wheel.y));
                    break;
                }
                case SDL_TEXTINPUT: engine.ui.Type(event.text.text); break;
                case SDL_KEYDOWN:
                    if (event.key.keysym.sym == SDLK_F5) engine.templates.Reload();  // layouts that were changed
                    if (const char* name = KeyName(event.key.keysym.sym)) engine.ui.Key(name);
                    break;
                default: break;
            }
        }
        const auto now = SteadyClock::now();
        const double seconds = std::chrono::duration<double>(now - last).count();
        last = now;
        if (engine.app.isPaused) {  // as on a phone, a hidden game has no frames
            engine.clock.Sleep(seconds);
            SDL_Delay(50);
            continue;
        }
        session.Frame(seconds, true);
        const double spent = SinceMs(now);
        if (spent < 6) SDL_Delay(uint32_t(7 - spent));  // where the display does not hold us back
    }
    Workers::WaitForAll();  // what is being written is written
    return 0;
}
}  // namespace

int RunProgram(int argc, char** argv, const Program& program) {
    std::vector<std::string> words(argv + 1, argv + argc);
    Arguments arguments;
    bool isPlayed = true;
    try {
        for (size_t i = 0; i + 1 < words.size(); i++)
            if (words[i] == "--playtest") Read(HeadOptions(words[i + 1]), program, arguments);
        Read(words, program, arguments);
        if (arguments.fromLine > 0) arguments.extra.Remove("save");  // by now there is a newer one
        if (arguments.help) return PrintHelp(program), 0;
        if (!arguments.error.empty()) throw std::invalid_argument(arguments.error + " (see --help)");

        isPlayed = !arguments.playtest.empty() || arguments.monkey > 0;
        std::string fresh;
        if (isPlayed && arguments.data.empty()) {
            char folder[] = "/tmp/kestrium-play-XXXXXX";
            if (!mkdtemp(folder)) throw std::runtime_error("no temporary folder can be made");
            arguments.data = fresh = folder;
        }
        EngineOptions options;
        options.dataFolder = arguments.data.empty() ? HomeFolder() : arguments.data;
        options.seed = isPlayed ? arguments.seed : uint64_t(Clock::DeviceNow());
        // a playtest begins at a fixed moment, so that no run depends on the day
        options.utcMilliseconds = arguments.clock.value_or(isPlayed ? 1767607200000 : Clock::DeviceNow());
        options.isPlaytest = isPlayed;
        options.extra = arguments.extra;
        options.language = arguments.language;
        Files::MakeFolder(options.dataFolder);
        const Files::FolderLock lock(options.dataFolder);

        std::unique_ptr<Screen> screen;
        if (!isPlayed) {
            ScreenOptions window;
            window.title = program.title;
            if (arguments.hasSize) window.width = int(arguments.size.x), window.height = int(arguments.size.y);
            screen = Screen::Open(window);
        }
        int result = 0;
        {
            Session session(program, std::move(options), std::move(screen), arguments.size);
            session.isMeasured = arguments.profile;
            if (!arguments.playtest.empty()) {
                PlaytestStart start;
                start.file = arguments.playtest;
                start.fromLine = arguments.fromLine;
                start.shots = arguments.shots;
                start.arguments = {"--data",  arguments.data,
                                   "--shots", arguments.shots,
                                   "--size",  Format("{0}x{1}", {int(arguments.size.x), int(arguments.size.y)})};
                for (const auto& [name, value] : arguments.extra)
                    start.arguments.insert(start.arguments.end(), {"--" + name, value});
                if (!arguments.language.empty())
                    start.arguments.insert(start.arguments.end(), {"--language", arguments.language});
                if (arguments.profile) start.arguments.emplace_back("--profile");
                result = RunPlaytest(session, start);
            } else if (arguments.monkey > 0) {
                result = RunMonkey(session, arguments.monkey, arguments.seed);
            } else {
                result = RunWindow(session, session.engine);
            }
            if (arguments.profile) std::fputs(session.profile.Report(session.firstPictureMs).c_str(), stdout);
        }
        if (!fresh.empty() && result == 0) Files::RemoveFolder(fresh);
        return result;
    } catch (const std::exception& error) {
        const std::string text = Format("{0} cannot start: {1}", {program.title, error.what()});
        std::fprintf(stderr, "%s\n", text.c_str());
        if (!isPlayed) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, program.title.c_str(), text.c_str(), nullptr);
        return 2;
    }
}
