#pragma once
#include "engine/core/Container.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"

// What features read of balance and looks. A configuration is loaded at its first use and kept for the whole run of
// the program, however many scenes ask for it.
//
//     struct EnemyStatsConfig {                              reads its sheets in Load
//         void Load();
//     };
//     ConfigAssetHelper::InstallConfig<EnemyStatsConfig>(container);
//     ConfigAssetHelper::InstallResourceConfig<WeaponViewConfig>(container);       assets/config/WeaponViewConfig.json
//     EnemyService(ConfigReference<EnemyStatsConfig>& config) …  config->

class ConfigLoaderService {
public:
    using Load = std::function<std::shared_ptr<void>()>;
    void Register(TypeId type, const char* typeName, std::string id, Load load);
    void* Get(TypeId type, const char* typeName, const std::string& id);

private:
    struct Entry {
        TypeId type;
        std::string id;
        Load load;
        std::shared_ptr<void> value;
    };
    std::vector<Entry> _entries;
};

template <class T>
class ConfigReference {
public:
    ConfigReference(ConfigLoaderService& loader, std::string id, ConfigLoaderService::Load load)
        : Id(std::move(id)), _loader(loader) {
        loader.Register(IdOf<T>(), typeid(T).name(), Id, std::move(load));
    }
    const T& Value() const {
        if (!_value) _value = static_cast<T*>(_loader.Get(IdOf<T>(), typeid(T).name(), Id));
        return *_value;
    }
    const T* operator->() const { return &Value(); }
    const std::string Id;

private:
    ConfigLoaderService& _loader;
    mutable T* _value = nullptr;
};

namespace ConfigAssetHelper {
/// The type's name without its namespace.
std::string ShortName(const char* typeName);

/// A fresh T; its Load, if it has one, reads what it needs.
template <class T>
void InstallConfig(Container& container) {
    container.BindFactory<ConfigReference<T>>([](Container& c) {
        return new ConfigReference<T>(c.Get<ConfigLoaderService>(), "", []() -> std::shared_ptr<void> {
            auto config = std::make_shared<T>();
            if constexpr (requires { config->Load(); }) config->Load();
            return config;
        });
    });
}
/// Read by its fields from assets/config/ID.json; an empty id means the type's name.
template <class T>
void InstallResourceConfig(Container& container, std::string id = {}) {
    container.BindFactory<ConfigReference<T>>([id](Container& c) {
        const std::string file = "config/" + (id.empty() ? ShortName(typeid(T).name()) : id) + ".json";
        return new ConfigReference<T>(c.Get<ConfigLoaderService>(), id, [file]() -> std::shared_ptr<void> {
            auto config = std::make_shared<T>();
            try {
                ReadJson(std::string_view(Assets::Read(file)), config.get(), VisitorOf<T>());
            } catch (const DataError& error) {
                throw DataError(file + ": " + error.what());
            }
            if constexpr (requires { config->Load(); }) config->Load();
            return config;
        });
    });
}
}  // namespace ConfigAssetHelper
