#pragma once
#include "engine/core/Container.h"
#include "engine/core/Json.h"

/// One kind of record below the root; see SaveRoot.cpp for the list.
struct SaveRecordType {
    const char* key;
    TypeId type;
    void* (*make)();
    void* (*copy)(const void*);
    void (*destroy)(void*);
    VisitRecord visit;

    /// Without its key; made beside the record's header, see records/Kept.h.
    template <class T>
    static SaveRecordType Of();
};

/// All state of the player that outlives the program: some facts, and one record a feature. Features read it through
/// ICommandApplier and change it only inside write commands. Never keep a reference to a record: a write in the
/// background may make the next change replace it.
class Save {
public:
    Save();
    /// A copy shares its records until one side changes them.
    Save(const Save&) = default;
    Save& operator=(const Save&) = default;

    uint64_t LastCommandID = 0;  // what the next command gets
    std::string AuthenticationUserID, Version, CloudUserID, GameServerID, IosID;
    int64_t PlayTimeInSeconds = 0;
    std::string DeviceId;

    template <class T>
    const T& Get() const {
        return *static_cast<const T*>(_records[IndexOf<T>()].get());
    }
    /// For commands only.
    template <class T>
    T& Change() {
        return *static_cast<T*>(Own(IndexOf<T>()));
    }

    std::string ToJson(int indent = -1) const;
    /// Throws DataError for what is no save; absent keys and records keep their defaults.
    static Save FromJson(std::string_view text);

    static const std::vector<SaveRecordType>& RecordTypes();
    /// For tests that walk all records.
    void* RecordAt(size_t index) { return Own(index); }

    template <class F>
    void VisitFields(F& f) {
        f.All(
            "LastCommandID, AuthenticationUserID, Version, CloudUserID, GameServerID, IosID, PlayTimeInSeconds, "
            "DeviceId",
            LastCommandID, AuthenticationUserID, Version, CloudUserID, GameServerID, IosID, PlayTimeInSeconds,
            DeviceId);
        VisitRecords(f);
    }

private:
    template <class T>
    static size_t IndexOf() {
        static const size_t index = Find(IdOf<T>(), typeid(T).name());
        return index;
    }
    static size_t Find(TypeId type, const char* name);
    void* Own(size_t index);
    void VisitRecords(Fields& fields);
    std::vector<std::shared_ptr<void>> _records;
};
