#pragma once
#include "engine/core/Fields.h"

// Balance tables: one CSV file a sheet, one list a column, row i is element i of every list.
//
//     struct ShipsConfig_Orbs {
//         std::vector<std::string> ship_id;
//         std::vector<double> price;
//         SHEET(ShipsConfig_Orbs, ship_id, price)
//     };
//     const auto orbs = LoadSheet<ShipsConfig_Orbs>();      // assets/sheets/ShipsConfig_Orbs.csv
//
// A list in a cell reads "Resource:Gems:50;Item:Missile1_r3:1": elements by semicolon, fields by colon.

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
