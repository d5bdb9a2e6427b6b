#include "engine/services/ServiceControl.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

ServiceControl::ServiceControl(Clock& clock, Random& random, const DataFolder& folder, bool isPlaytest,
                               std::string accountFolder)
    : _clock(clock),
      _random(random),
      _accountFolder(accountFolder.empty() ? folder.path + "/account" : std::move(accountFolder)),
      _deviceFolder(folder.path + "/device"),
      _isPlaytest(isPlaytest) {}

void ServiceControl::SetOffline(bool offline) {
    if (std::exchange(_isOffline, offline) != offline) offlineChanged.Raise(offline);
}

Task<std::string> ServiceControl::Travel(std::string service) {
    if (const double slow = _slow.Get(service); slow > 0)
        co_await RealSeconds(slow);
    else if (_isPlaytest)
        co_await Frames(2);
    else
        co_await RealSeconds(_random.Range(0.06, 0.16));
    if (_isOffline) throw ServiceError(service + ": no network");
    std::string word;
    if (Order* order = _orders.Find(service)) {
        word = order->word;
        if (--order->count <= 0) _orders.Remove(service);
    }
    if (word == "fail") throw ServiceError(service + ": no answer");
    co_return word;
}

void ServiceControl::Steer(std::string_view text) {
    std::vector<std::string> words;
    for (const auto word : Split(text, ' '))
        if (!word.empty()) words.emplace_back(word);
    if (words.size() >= 3 && words[1] == "slow") {
        _slow[words[0]] = ParseDouble(words[2]).value_or(0);
    } else if (words.size() >= 3 && words[1] == "next") {
        const auto count = ParseInt(words[2]);
        if (count && words.size() < 4) throw std::invalid_argument("what shall the service do?");
        _orders[words[0]] = {words[count ? 3 : 2], int(count.value_or(1))};
    } else {
        throw std::invalid_argument("a service knows \"next WORD\" and \"slow SECONDS\"");
    }
}

// ---- files

namespace {
/// Holds off other installations while it lives.
struct FileLock {
    int id;
    explicit FileLock(const std::string& path) {
        Files::MakeFolder(path.substr(0, path.rfind('/')));
        id = ::open((path + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
        if (id >= 0) ::flock(id, LOCK_EX);
    }
    ~FileLock() {
        if (id >= 0) ::close(id);
    }
};

std::optional<Json> TryRead(const std::string& path) {
    const auto text = Files::Read(path);
    if (!text) return {};
    try {
        Json file = Json::Parse(*text);
        if (file["Format"].AsInt() == 1 && file["Data"].IsObject()) return *file.Find("Data");
        throw DataError("it is of another kind");
    } catch (const DataError& error) {
        Log::Warning(Format("[Services] {0}: {1}; it is kept beside", {path, error.what()}));
        Files::Move(path, path + ".bad");
        return {};
    }
}
}  // namespace

Json ServiceFile::Read() const {
    if (auto data = TryRead(_path)) return std::move(*data);
    if (auto data = TryRead(_path + ".old")) return std::move(*data);
    return Json::MakeObject();
}

void ServiceFile::Write(const Json& data) const {
    Files::Write(_path, Json::MakeObject({{"Format", 1}, {"Data", data}}).Dump(1), _path + ".old");
}

void ServiceFile::Change(const std::function<void(Json&)>& change) const {
    const FileLock lock(_path);
    Json data = Read();
    change(data);
    Write(data);
}
