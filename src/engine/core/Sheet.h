#pragma once
#include "engine/core/Fields.h"

// Balance tables: one CSV file a table. Each field of a row is the column of its name.
//
//     struct OrbRow {
//         std::string ship_id;
//         double price = 0;
//         FIELDS(ship_id, price)
//     };
//     const auto orbs = LoadRows<OrbRow>("ShipsConfig_Orbs");      // assets/sheets/ShipsConfig_Orbs.csv
//
// A list in a cell reads "Resource:Gems:50;Item:Missile1_r3:1": elements by semicolon, fields by colon.

/// Older tables: one list a column, row i is element i of every list.
#define SHEET(Sheet, ...)                                             \
    [[maybe_unused]] static constexpr const char* SheetName = #Sheet; \
    FIELDS(__VA_ARGS__)

/// Rows of text cells: commas between them, quotes around what needs them. `file` only names the place of a fault.
std::vector<std::vector<std::string>> ParseCsv(std::string_view text, std::string_view file);

/// A missing, unknown or doubled column, rows of another length and unreadable cells are a DataError that names
/// file, row and column.
void ReadSheet(std::string_view text, std::string_view file, void* sheet, VisitRecord visit);
void LoadSheet(std::string_view name, void* sheet, VisitRecord visit);

template <class T>
T LoadSheet() {
    T sheet;
    LoadSheet(T::SheetName, &sheet, VisitorOf<T>());
    return sheet;
}

template <class Row>
VisitRecord RowsOf() {
    return [](void* rows, Fields& f) { f.On("", *static_cast<std::vector<Row>*>(rows)); };
}
template <class Row>
std::vector<Row> LoadRows(std::string_view name) {
    std::vector<Row> rows;
    LoadSheet(name, &rows, RowsOf<Row>());
    return rows;
}
