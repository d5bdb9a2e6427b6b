#pragma once
#include "engine/core/Fields.h"
#include "persistence/Save.h"

template <class T>
SaveRecordType SaveRecordType::Of() {
    return {nullptr,
            &typeid(T),
            []() -> void* { return new T; },
            [](const void* from) -> void* { return new T(*static_cast<const T*>(from)); },
            [](void* record) { delete static_cast<T*>(record); },
            VisitorOf<T>()};
}

/// A record of the save. What reads, copies and writes it takes long to compile, so it stands beside its header and
/// only the table of all records names it again (Save.cpp).
#define KEPT(Type) template SaveRecordType SaveRecordType::Of<Type>();
