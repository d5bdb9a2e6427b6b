#pragma once
#include "engine/core/Container.h"
#include "engine/core/Fields.h"

// What features read of balance and looks. A configuration is loaded at its first use and kept for the whole run of
// the program, however many scenes ask for it.
//
//     struct EnemyStatsConfig {                              reads its sheets in Load
//         void Load();
//     };
//     ConfigAssetHelper::InstallConfig<EnemyStatsConfig>(container);
//     ConfigAssetHelper::InstallResourceConfig<WeaponViewConfig>(container);       assets/config/WeaponViewConfig.json
//     EnemyService(ConfigReference<EnemyStatsConfig>& config) …  config->
//
// Most features include this header: how configurations are found, read and kept stands in ConfigLoader.cpp.

class ConfigLoaderService;
using LoadConfig = std::function<std::shared_ptr<void>()>;

/// A reference without its type.
class AnyConfigReference {
public:
    const std::string Id;

protected:
    AnyConfigReference(ConfigLoaderService& loader, TypeId type, const char* typeName, std::string id, LoadConfig load);
    void* Load() const;

private:
    ConfigLoaderService& _loader;
    const TypeId _type;
    const char* const _typeName;
};

template <class T>
class ConfigReference : public AnyConfigReference {
public:
    ConfigReference(ConfigLoaderService& loader, std::string id, LoadConfig load)
        : AnyConfigReference(loader, IdOf<T>(), typeid(T).name(), std::move(id), std::move(load)) {}
    const T& Value() const {
        if (!_value) _value = static_cast<T*>(Load());
        return *_value;
    }
    const T* operator->() const { return &Value(); }

private:
    mutable T* _value = nullptr;
};

namespace ConfigAssetHelper {
/// The type's name without its namespace.
std::string ShortName(const char* typeName);
/// Reads assets/config/ID.json; an empty id means the type's name.
void ReadResource(const std::string& id, const char* typeName, void* config, VisitRecord visit);
ConfigLoaderService& LoaderOf(Container& container);

/// A fresh T; its Load, if it has one, reads what it needs.
template <class T>
void InstallConfig(Container& container) {
    container.BindFactory<ConfigReference<T>>([](Container& c) {
        return new ConfigReference<T>(LoaderOf(c), "", [] {
            auto config = std::make_shared<T>();
            if constexpr (requires { config->Load(); }) config->Load();
            return config;
        });
    });
}
/// The same, after its fields were read from assets/config/ID.json; an empty id means the type's name.
template <class T>
void InstallResourceConfig(Container& container, std::string id = {}) {
    container.BindFactory<ConfigReference<T>>([id](Container& c) {
        return new ConfigReference<T>(LoaderOf(c), id, [id] {
            auto config = std::make_shared<T>();
            ReadResource(id, typeid(T).name(), config.get(), VisitorOf<T>());
            if constexpr (requires { config->Load(); }) config->Load();
            return config;
        });
    });
}
}  // namespace ConfigAssetHelper
