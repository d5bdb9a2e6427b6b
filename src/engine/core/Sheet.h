#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Json.h"  // DataError

// Balance tables: one CSV file a table. Each field of a row is the column of its name.
//
//     struct OrbRow {
//         std::string ship_id;
//         double price = 0;
//         std::vector<RewardData> rewards;
//         FIELDS(ship_id, price, rewards)
//     };
//     const auto orbs = LoadRows<OrbRow>("ShipsConfig_Orbs");      // assets/sheets/ShipsConfig_Orbs.csv
//
// A list in a cell reads "Resource:Gems:50;Item:Missile1_r3:1": elements by semicolon, fields by colon, in the order of
// their FIELDS. An OrderedMap reads "Gems:50;Coins:3". The word "Empty" stands for nothing.

/// Rows of text cells: commas between them, quotes around what needs them. `file` only names the place of a fault.
std::vector<std::vector<std::string>> ParseCsv(std::string_view text, std::string_view file);

/// A missing, unknown or doubled column, rows of another length and unreadable cells are a DataError that names
/// file, row and column.
void ReadRows(std::string_view text, std::string_view file, void* rows, VisitRecord visit);
void LoadRows(std::string_view table, void* rows, VisitRecord visit);

template <class Row>
VisitRecord RowsOf() {
    return [](void* rows, Fields& f) { f.On("", *static_cast<std::vector<Row>*>(rows)); };
}
template <class Row>
std::vector<Row> LoadRows(std::string_view table) {
    std::vector<Row> rows;
    LoadRows(table, &rows, RowsOf<Row>());
    return rows;
}
