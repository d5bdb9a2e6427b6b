#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

class Fields;

/// One kind of record; see Save.cpp for the list.
struct SaveRecordType {
    const char* key;
    const std::type_info* type;
    void* (*make)();
    void* (*copy)(const void*);
    void (*destroy)(void*);
    void (*visit)(void* record, Fields& fields);

    /// Without its key; made beside the record's header, see records/Kept.h.
    template <class T>
    static SaveRecordType Of();
};

/// All state of the player that outlives the program: one record a feature, and SaveRoot for what belongs to none.
/// Features read it through ICommandApplier and change it only there. Never keep a reference to a record: a write in
/// the background may make the next change replace it.
class Save {
public:
    Save();
    /// A copy shares its records until one side changes them.
    Save(const Save&) = default;
    Save& operator=(const Save&) = default;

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
    void VisitFields(Fields& fields);

private:
    template <class T>
    static size_t IndexOf() {
        static const size_t index = Find(typeid(T));
        return index;
    }
    static size_t Find(const std::type_info& type);
    void* Own(size_t index);
    std::vector<std::shared_ptr<void>> _records;
};
