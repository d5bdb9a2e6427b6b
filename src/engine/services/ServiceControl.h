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
///     service saves next slow 4       one call takes so many seconds
///     service saves slow 4            every call, until "service saves slow 0"
///     service server.get_time next …  calls of this name only, where a service has many
///     service config …                words that this service has for itself
///
/// What a playtest has ordered holds on when it closes the game and starts it again.
class ServiceControl {
public:
    /// `accountFolder`: what would lie on the net, if several installations share it.
    ServiceControl(Clock& clock, Random& random, const DataFolder& folder, bool isPlaytest,
                   std::string accountFolder = {});
    ~ServiceControl();

    bool IsOffline() const;
    void SetOffline(bool offline);
    Subject<bool> offlineChanged;

    /// The way there and back. Returns the words that a playtest gave for this call ("", "cancel", "late 30"); throws
    /// ServiceError when there is no answer. `call`: its name, if orders may be meant for it alone.
    Task<std::string> Travel(std::string service, std::string call = {});
    /// The words for the next call, which stay.
    std::string NextWords(std::string_view service) const;
    /// One line of a playtest, without its first word. Throws what is wrong with it.
    void Steer(std::string_view line);
    /// A service's own words. It returns true if they shall hold after a restart.
    using OwnWords = std::function<bool(std::string_view words)>;
    void AddWords(std::string service, OwnWords words);

    /// An identity has been deleted: every service drops what it keeps of that user.
    Subject<std::string> userDeleted;

    const std::string& AccountFolder() const { return _accountFolder; }
    const std::string& DeviceFolder() const { return _deviceFolder; }
    bool IsPlaytest() const { return _isPlaytest; }
    Clock& GetClock() const { return _clock; }

    /// Any value of the services' files: "server.guild.members", "saves.USER.meta". Null if there is none.
    Json Value(std::string_view path) const;

private:
    struct Steering;
    void Remember() const;
    Clock& _clock;
    Random& _random;
    std::string _accountFolder, _deviceFolder;
    std::unique_ptr<Steering> _steering;
    OrderedMap<std::string, OwnWords> _ownWords;
    bool _isPlaytest;
};

/// One JSON file of a service: {"Format": 1, "Data": …}. The file before it takes over from a damaged one, which is
/// kept. Another installation may have changed it, so it is read anew for every use.
class ServiceFile {
public:
    explicit ServiceFile(std::string path) : _path(std::move(path)) {}
    /// An object, empty at first.
    Json Read() const;
    /// Reads, changes and writes while no other installation can. What throws has changed nothing.
    void Change(const std::function<void(Json&)>& change) const;
    /// For services that are asked while the game is played: writes only if `change` says so, and does not wait for the
    /// disk, which follows on its own. The game may be killed at once; only a power cut can undo the last moment.
    void ChangeSwiftly(const std::function<bool(Json&)>& change) const;
    /// The same as Change, and no older copy keeps what was taken out.
    void ChangeForGood(const std::function<void(Json&)>& change) const;
    /// With all its copies.
    void Delete() const;

private:
    void Write(const Json& data, bool waitsForDisk = true) const;
    std::string _path;
};
