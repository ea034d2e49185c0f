#pragma once

#include "data/writer/table_content.h"

namespace UniSearch::Dictionary {

/// The aligned data of a city file: the dictionary image of those searchable tables that the city has.
VeskData::byte_string CompileCityDictionary(const VeskData::table_set_content& tables);

} // namespace UniSearch::Dictionary
