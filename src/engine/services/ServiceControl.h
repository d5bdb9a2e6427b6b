#pragma once
#include "engine/core/Files.h"
#include "engine/core/Json.h"

class Clock;
class Random;

/// A call that got no answer, or a refusal of the other side.
class ServiceError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// What all outside services have in common: calls take time, fail when there is no network or when a playtest wants
/// it, and are carried out at the moment of their answer. A caller who is gone by then has changed nothing.
///
///     offline on                      no service answers until "offline off"
///     service saves next fail         one call; a number before the word: so many
///     service saves slow 4            seconds for every call, until "service saves slow 0"
class ServiceControl {
public:
    ServiceControl(Clock& clock, Random& random, const DataFolder& folder, bool isPlaytest,
                   std::string accountFolder = {});

    bool IsOffline() const { return _isOffline; }
    void SetOffline(bool offline);
    Subject<bool> offlineChanged;

    /// The way there and back. Returns the word that a playtest gave for this call ("", "cancel", "taken"); throws
    /// ServiceError when there is no answer.
    Task<std::string> Travel(std::string service);
    void Steer(std::string_view words);

    /// What would lie on the net; several installations may share it.
    const std::string& AccountFolder() const { return _accountFolder; }
    const std::string& DeviceFolder() const { return _deviceFolder; }
    bool IsPlaytest() const { return _isPlaytest; }
    Clock& GetClock() const { return _clock; }

private:
    struct Order {
        std::string word;
        int count;
    };
    Clock& _clock;
    Random& _random;
    std::string _accountFolder, _deviceFolder;
    OrderedMap<std::string, Order> _orders;
    OrderedMap<std::string, double> _slow;
    bool _isPlaytest, _isOffline = false;
};

/// One JSON file of a service: {"Format": 1, "Data": …}. The file before it takes over from a damaged one, which is
/// kept. Another installation may have changed it, so it is read anew for every use.
class ServiceFile {
public:
    explicit ServiceFile(std::string path) : _path(std::move(path)) {}
    /// An object, empty at first.
    Json Read() const;
    void Write(const Json& data) const;
    /// Reads, changes and writes while no other installation can.
    void Change(const std::function<void(Json&)>& change) const;
    const std::string& Path() const { return _path; }

private:
    std::string _path;
};
