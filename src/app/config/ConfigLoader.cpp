#include "app/config/ConfigLoader.h"

#include <cxxabi.h>

std::string ConfigAssetHelper::ShortName(const char* typeName) {
    int status = 0;
    char* text = abi::__cxa_demangle(typeName, nullptr, nullptr, &status);
    std::string name = text ? text : typeName;
    std::free(text);
    return name.substr(name.rfind(':') + 1);
}

void ConfigLoaderService::Register(TypeId type, const char*, std::string id, Load load) {
    for (const Entry& entry : _entries)
        if (entry.type == type && entry.id == id) return;  // the first one answers for all
    _entries.push_back({type, std::move(id), std::move(load), nullptr});
}

void* ConfigLoaderService::Get(TypeId type, const char* typeName, const std::string& id) {
    for (size_t i = 0; i < _entries.size(); i++) {
        if (_entries[i].type != type || _entries[i].id != id) continue;
        if (!_entries[i].value) {
            auto value = _entries[i].load();  // may load others meanwhile
            _entries[i].value = std::move(value);
        }
        return _entries[i].value.get();
    }
    throw std::invalid_argument("Config not registered of type: " + ConfigAssetHelper::ShortName(typeName));
}

void InstallConfigs(Container& container) { container.Bind<ConfigLoaderService>(); }
