#include <cctype>
#include <cstdlib>

EnumTable::EnumTable(const char* text) {
    int64_t next = 0;
    const auto skip = [&text] {
        while (*text && !std::isalnum(uint8_t(*text)) && *text != '_' && *text != '=') text++;
    };
    for (skip(); *text; skip()) {
        const char* from = text;
        while (std::isalnum(uint8_t(*text)) || *text == '_') text++;
        std::string name(from, text);
        while (*text == ' ') text++;
        if (*text == '=') {
            char* end = nullptr;
            next = std::strtoll(text + 1, &end, 0);
            text = end;
        }
        _items.emplace_back(std::move(name), next++);
    }
}

std::string_view EnumTable::Name(int64_t value) const {
    if (value >= 0 && size_t(value) < _items.size() && _items[size_t(value)].second == value)
        return _items[size_t(value)].first;
    for (const auto& item : _items)
        if (item.second == value) return item.first;
    return {};
}

std::optional<int64_t> EnumTable::Value(std::string_view name) const {
    for (const auto& item : _items)
        if (item.first == name) return item.second;
    return {};
}
