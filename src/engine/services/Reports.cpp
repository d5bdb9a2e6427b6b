#include "engine/services/Reports.h"

#include "engine/services/SystemDialogs.h"

void LocalReports::Record(std::string_view event, Json parameters) {
    if (!_hasConsent) return;
    _counts[std::string(event)]++;
    Json line = Json::MakeObject(
        {{"Time", _control.GetClock().UtcSeconds()}, {"Event", event}, {"Parameters", std::move(parameters)}});
    try {
        if (_written++ % 1000 == 0) {  // keeps the file to its last 10,000 lines
            const std::string text = Files::Read(_file).value_or("");
            const auto lines = std::count(text.begin(), text.end(), '\n');
            size_t from = 0;
            for (auto i = lines; i > 9000; i--) from = text.find('\n', from) + 1;
            Files::Write(_file, std::string_view(text).substr(from));
        }
        Files::Append(_file, line.Dump() + "\n");
    } catch (...) {
        LogCurrentError("[Analytics] not recorded");
    }
}

void LocalReports::Line(std::string_view text) {
    _lines.emplace_back(text.substr(0, 500));
    if (_lines.size() > 50) _lines.erase(_lines.begin());
}

void LocalReports::RecordError(std::string_view message) { _errors.emplace_back(message); }

LocalNotices::LocalNotices(ServiceControl& control, SystemDialogs& dialogs, std::string openedBy)
    : _dialogs(dialogs), _file(control.DeviceFolder() + "/notices.json"), _openedBy(std::move(openedBy)) {}

Task<bool> LocalNotices::AskPermission() {
    const Json known = _file.Read()["Allowed"];
    if (known.IsBool()) co_return known.AsBool();
    const int choice = co_await _dialogs.Ask("SERVICE_NOTICES_ASK", {"SERVICE_YES", "SERVICE_NO"});
    _file.Change([&](Json& file) { file.Set("Allowed", choice == 0); });
    co_return choice == 0;
}
bool LocalNotices::HasPermission() const { return _file.Read()["Allowed"].AsBool(); }

void LocalNotices::Schedule(Notice notice) {
    _file.Change([&](Json& file) {
        if (!file.Find("Waiting")) file.Set("Waiting", Json::MakeList());
        file.Find("Waiting")->Append(Json::Parse(ToJson(notice)));
    });
}
void LocalNotices::CancelAll() {
    _file.Change([](Json& file) { file.Set("Waiting", Json::MakeList()); });
}
