#include "engine/services/Identity.h"

#include "engine/services/SystemDialogs.h"

LocalIdentity::LocalIdentity(ServiceControl& control, Random& random)
    : _control(control),
      _random(random),
      _users(control.AccountFolder() + "/users.json"),
      _device(control.DeviceFolder() + "/user.json"),
      _current(_device.Read()["Current"].AsText()) {}

std::optional<IdentityUser> LocalIdentity::CurrentUser() const {
    if (_current.empty()) return {};
    IdentityUser user{_current, {}};
    const Json users = _users.Read();
    for (const JsonMember& provider : users[_current]["Providers"].Members()) user.providers.push_back(provider.key);
    return user;
}

void LocalIdentity::SetCurrent(const std::string& id) {
    _current = id;
    _device.Change([&](Json& device) { device.Set("Current", id); });
}

Task<IdentityResult> LocalIdentity::SignInUnnamed() {
    try {
        co_await _control.Travel("identity");
    } catch (const ServiceError&) {
        co_return IdentityResult::Failed;
    }
    if (!_current.empty() && _users.Read().Find(_current)) co_return IdentityResult::Ok;
    std::string id;
    for (int i = 0; i < 28; i++) {
        const int letter = _random.Range(0, 52);
        id += char(letter < 26 ? 'a' + letter : 'A' + letter - 26);
    }
    _users.Change([&](Json& users) { users.Set(id, Json::MakeObject({{"Providers", Json::MakeObject()}})); });
    SetCurrent(id);
    co_return IdentityResult::Ok;
}

Task<IdentityResult> LocalIdentity::Link(std::string provider, std::string code) {
    std::string word;
    try {
        word = co_await _control.Travel("identity");
    } catch (const ServiceError&) {
        co_return IdentityResult::Failed;
    }
    if (word == "cancel") co_return IdentityResult::Cancelled;
    IdentityResult result = word == "taken" ? IdentityResult::AlreadyTaken : IdentityResult::Ok;
    _users.Change([&](Json& users) {
        for (const JsonMember& user : users.Members())
            if (user.key != _current && user.value["Providers"][provider].AsText() == code)
                result = IdentityResult::AlreadyTaken;
        Json* own = users.Find(_current);
        if (!own) result = IdentityResult::Failed;
        if (result == IdentityResult::Ok) own->Find("Providers")->Set(provider, code);
    });
    co_return result;
}

Task<IdentityResult> LocalIdentity::Unlink(std::string provider) {
    try {
        co_await _control.Travel("identity");
    } catch (const ServiceError&) {
        co_return IdentityResult::Failed;
    }
    _users.Change([&](Json& users) {
        if (Json* own = users.Find(_current)) own->Find("Providers")->Remove(provider);
    });
    co_return IdentityResult::Ok;
}

Task<IdentityResult> LocalIdentity::SignInWithCode(std::string provider, std::string code) {
    try {
        co_await _control.Travel("identity");
    } catch (const ServiceError&) {
        co_return IdentityResult::Failed;
    }
    const Json users = _users.Read();
    for (const JsonMember& user : users.Members())
        if (user.value["Providers"][provider].AsText() == code) {
            SetCurrent(user.key);
            co_return IdentityResult::Ok;
        }
    co_return IdentityResult::Failed;
}

Task<IdentityResult> LocalIdentity::Delete() {
    try {
        co_await _control.Travel("identity");
    } catch (const ServiceError&) {
        co_return IdentityResult::Failed;
    }
    _users.Change([&](Json& users) { users.Remove(_current); });
    SetCurrent("");
    co_return IdentityResult::Ok;
}

void LocalIdentity::SignOut() { SetCurrent(""); }

// ---- the games platform

LocalGamesPlatform::LocalGamesPlatform(ServiceControl& control, SystemDialogs& dialogs)
    : _control(control), _dialogs(dialogs), _device(control.DeviceFolder() + "/platform.json") {}

Task<std::optional<std::string>> LocalGamesPlatform::SignIn(bool isSilent) {
    const std::string known = _device.Read()["Name"].AsText();
    if (isSilent || !known.empty()) {
        co_await NextFrame();  // needs no network, or the game would unlink
        co_return known.empty() ? std::nullopt : std::optional(known);
    }
    std::string word;
    try {
        word = co_await _control.Travel("platform");
    } catch (const ServiceError&) {
        co_return std::nullopt;
    }
    if (word == "refuse") co_return std::nullopt;
    const int choice = co_await _dialogs.Ask("SERVICE_IDENTITY_ASK", {"SERVICE_YES", "SERVICE_NO"});
    if (choice != 0) co_return std::nullopt;
    const std::vector<std::string> names{"Wren", "Tern", "Kite", "Lark"};
    const int name = co_await _dialogs.Ask("SERVICE_IDENTITY_NAME", names);
    if (name < 0) co_return std::nullopt;
    _device.Change([&](Json& device) { device.Set("Name", names[size_t(name)]); });
    co_return names[size_t(name)];
}

void LocalGamesPlatform::Forget() {
    _device.Change([](Json& device) { device.Remove("Name"); });
}
