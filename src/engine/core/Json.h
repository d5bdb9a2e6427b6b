#pragma once
#include "engine/core/Fields.h"

/// Data that cannot be read: names its place.
class DataError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

struct JsonMember;
/// A JSON value that can be read and changed. Members keep their order; whole numbers and doubles stay what they are.
class Json {
public:
    using List = std::vector<Json>;
    using Object = std::vector<JsonMember>;

    Json();
    Json(std::nullptr_t) : Json() {}
    Json(bool value);
    Json(int value);
    Json(int64_t value);
    Json(uint64_t value);
    Json(double value);
    Json(std::string value);
    Json(std::string_view value);
    Json(const char* value);
    Json(List value);
    Json(Object value);
    static Json MakeObject();
    static Json MakeObject(std::initializer_list<JsonMember> members);
    static Json MakeList();
    Json(const Json&);
    Json(Json&&) noexcept;
    Json& operator=(const Json&);
    Json& operator=(Json&&) noexcept;
    ~Json();

    /// Throws DataError with the place of the fault. Deeper than 512 levels counts as one.
    static Json Parse(std::string_view text);
    std::string Dump(int indent = -1) const;

    bool IsNull() const;
    bool IsBool() const;
    bool IsNumber() const;
    bool IsWhole() const;  // a number written without point or exponent
    bool IsText() const;
    bool IsList() const;
    bool IsObject() const;

    /// The value, or this one where it is missing or of another type. Numbers convert into one another.
    bool AsBool(bool otherwise = false) const;
    int64_t AsInt(int64_t otherwise = 0) const;
    uint64_t AsUnsigned(uint64_t otherwise = 0) const;
    double AsDouble(double otherwise = 0) const;
    const std::string& AsText() const;  // empty if it is none
    /// Empty if it is none.
    const List& Items() const;
    const Object& Members() const;
    List& Items();
    Object& Members();
    size_t Size() const;

    const Json* Find(std::string_view key) const;
    Json* Find(std::string_view key);
    /// A missing member or element reads as null.
    const Json& operator[](std::string_view key) const;
    const Json& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Json& operator[](size_t index) const;
    /// Adds a missing member; null becomes an object.
    Json& Set(std::string_view key, Json value);
    bool Remove(std::string_view key);
    void Append(Json value);
    /// "PlayerWallet.Currencies.Gems": members by name, elements by number, entries of {"pairs": …} by key.
    const Json* At(std::string_view path) const;
    bool operator==(const Json& other) const;

private:
    std::variant<std::nullptr_t, bool, int64_t, uint64_t, double, std::string, List, Object> _value;
};
struct JsonMember {
    std::string key;
    Json value;
    bool operator==(const JsonMember&) const = default;
};

/// What was wrong with data that could still be read: each line names its place.
using Problems = std::vector<std::string>;

struct JsonStyle {
    int indent = -1;
    bool enumNames = false;  // numbers otherwise
};
std::string WriteJson(const void* record, VisitRecord visit, JsonStyle style = {});
/// Fills a freshly made record: what is absent keeps its default, what is unknown is ignored. A value of the wrong
/// type keeps its default too and is told in `problems`; without that list it is a DataError.
void ReadJson(const Json& json, void* record, VisitRecord visit, Problems* problems = nullptr);
void ReadJson(std::string_view text, void* record, VisitRecord visit, Problems* problems = nullptr);

template <class T>
std::string ToJson(const T& record, JsonStyle style = {}) {
    return WriteJson(&record, VisitorOf<T>(), style);
}
template <class T>
T FromJson(std::string_view text, Problems* problems = nullptr) {
    T record;
    ReadJson(text, &record, VisitorOf<T>(), problems);
    return record;
}
template <class T>
T ReadRecord(const Json& json, Problems* problems = nullptr) {
    T record;
    ReadJson(json, &record, VisitorOf<T>(), problems);
    return record;
}
