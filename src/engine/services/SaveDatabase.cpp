#include "engine/services/SaveDatabase.h"

#include <cstdio>

LocalSaveDatabase::Address LocalSaveDatabase::Find(const std::string& path) const {
    const auto parts = Split(path, '/');
    const bool isSafe = parts.size() >= 2 && parts[0] == "users" && !parts[1].empty() &&
                        std::all_of(parts[1].begin(), parts[1].end(), [](char c) { return std::isalnum(uint8_t(c)); });
    if (!isSafe) throw ServiceError("saves: no such place");  // a key is never a path
    Address address{ServiceFile(Format("{0}/saves/{1}.json", {_control.AccountFolder(), parts[1]})), {}};
    address.steps.assign(parts.begin() + 2, parts.end());
    return address;
}

namespace {
Json* Walk(Json& root, const std::vector<std::string>& steps, bool makes) {
    Json* at = &root;
    for (const std::string& step : steps) {
        Json* next = at->Find(step);
        if (!next && !makes) return nullptr;
        at = next ? next : &at->Set(step, Json::MakeObject());
    }
    return at;
}
void SortKeys(Json& node) {
    if (node.IsObject())
        std::sort(node.Members().begin(), node.Members().end(),
                  [](const auto& a, const auto& b) { return a.key < b.key; });
}
}  // namespace

Task<Json> LocalSaveDatabase::Read(std::string path) {
    co_await _control.Travel("saves");
    const Address address = Find(path);
    Json root = address.file.Read();
    Json* found = Walk(root, address.steps, false);
    if (!found) co_return Json();
    SortKeys(*found);
    co_return std::move(*found);
}

Task<> LocalSaveDatabase::Set(std::string path, Json value) {
    co_await _control.Travel("saves");
    const Address address = Find(path);
    address.file.Change([&](Json& root) { *Walk(root, address.steps, true) = value; });
}

Task<> LocalSaveDatabase::Update(std::string path, Json children) {
    co_await _control.Travel("saves");
    const Address address = Find(path);
    address.file.Change([&](Json& root) {
        Json& node = *Walk(root, address.steps, true);
        for (const JsonMember& child : children.Members()) node.Set(child.key, child.value);
    });
}

Task<> LocalSaveDatabase::Remove(std::string path) {
    co_await _control.Travel("saves");
    const Address address = Find(path);
    if (address.steps.empty()) {
        Files::Remove(address.file.Path());
        Files::Remove(address.file.Path() + ".old");
        co_return;
    }
    address.file.Change([&](Json& root) {
        std::vector<std::string> steps = address.steps;
        const std::string last = steps.back();
        steps.pop_back();
        if (Json* node = Walk(root, steps, false)) node->Remove(last);
    });
}

std::string LocalSaveDatabase::NewKey() {
    _lastKey = std::max(_lastKey + 1, _control.GetClock().UtcMilliseconds());
    char key[40];
    std::snprintf(key, sizeof key, "%013llx%06x", static_cast<unsigned long long>(_lastKey),
                  unsigned(_random.Next() & 0xFFFFFF));
    return key;
}
