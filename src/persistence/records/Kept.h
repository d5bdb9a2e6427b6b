#pragma once
#include "persistence/SaveRoot.h"

template <class T>
SaveRecordType SaveRecordType::Of() {
    return {nullptr,
            IdOf<T>(),
            []() -> void* { return new T; },
            [](const void* from) -> void* { return new T(*static_cast<const T*>(from)); },
            DeleteAs<T>,
            VisitorOf<T>()};
}

/// A record of the save. What reads, copies and writes it takes long to compile, so it stands beside its header and
/// only the table of all records names it again (SaveRoot.cpp).
#define KEPT(Type) template SaveRecordType SaveRecordType::Of<Type>();
