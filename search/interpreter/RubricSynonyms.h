#pragma once

#include "data/storage/table_set.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace UniSearch::Interpreter {

/// By rubric: its aliases, then its key words.
using RubricSynonyms = std::map<std::uint32_t, std::vector<std::wstring>>;

RubricSynonyms ReadRubricSynonyms(const VeskData::table_set& tables);

} // namespace UniSearch::Interpreter
