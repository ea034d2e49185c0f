#pragma once

#include "tools/samplecity/model/City.h"

namespace jqMap::jqcmp {
class JQDatabaseWriter;
}

namespace SampleCity {

/// A field besides the object's id and its shape.
struct MapField {
    std::string name;
    /// Empty for a field that people are not shown.
    std::wstring title;
    bool isNumber = false;
};

struct TableDescription {
    std::string code;
    /// The first holds the object's name.
    std::vector<MapField> fields;
};

/// Writes the tables of all layers and the pictures of the logos.
std::vector<TableDescription> WriteMapTables(jqMap::jqcmp::JQDatabaseWriter& map, const City& city);

} // namespace SampleCity
