#pragma once
#include "engine/core/Files.h"
#include "engine/core/Sheet.h"

/// What things are worth in gems: tools/tables/worth.csv, for programs that begin in the project's folder.
class Worth {
public:
    Worth() {
        const std::string list = "tools/tables/worth.csv";
        std::vector<Row> rows;
        ReadRows(Files::Read(list).value_or(""), list, &rows, RowsOf<Row>());
        for (const Row& row : rows) _gems[row.name] = row.gems;
    }
    /// Null for what the list lacks.
    const double* Find(std::string_view name) const { return _gems.Find(name); }

private:
    struct Row {
        std::string name;
        double gems = 0;
        FIELDS(name, gems)
    };
    OrderedMap<std::string, double> _gems;
};
