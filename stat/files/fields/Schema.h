#pragma once

#include "stat/files/fields/FieldSet.h"

namespace Stat::ExtStat {

/// The schema of a format: what tells its tables apart, what the records of a table, and what a record counts.
struct CommonAttributeFieldSet {
    SharedAttributes tableId;
    SharedAttributes recordId;
    SharedAttributes recordContent;

    /// By content.
    bool operator==(const CommonAttributeFieldSet& other) const;

    /// The element "data_structure", without its empty sections.
    std::wstring ToXml() const;
};

/// Reads such an element, which may stand inside "metadata". Throws std::runtime_error with what is wrong.
CommonAttributeFieldSet XML2StatCollectorSchema(std::wstring_view text);

/// Latin letters, "." and "_".
bool IsValidFormatId(std::string_view id);

/// Ids that differ only in case name one format.
std::string FoldedFormatId(std::string_view id);

} // namespace Stat::ExtStat
