#pragma once
#include "app/config/ConfigReference.h"

/// Keeps all configurations of the program. Features hold a ConfigReference and never ask it themselves.
class ConfigLoaderService {
public:
    /// Of several for the same type and id, the first one answers for all.
    void Register(TypeId type, std::string id, LoadConfig load);
    void* Get(TypeId type, const char* typeName, const std::string& id);

private:
    struct Entry {
        TypeId type;
        std::string id;
        LoadConfig load;
        std::shared_ptr<void> value;
    };
    std::vector<Entry> _entries;
};
