#pragma once

#include "data/storage/table_set.h"
#include "search/dictionary/DictionaryUnit.h"

#include <memory>

namespace UniSearch::Dictionary {

/// The rubrics alone, with their key words as further aliases: the city file's dictionary has none of these.
/// Null for a city without key words.
std::shared_ptr<const Binary::Impl::DictionaryUnit> OpenRubricDictionary(const VeskData::table_set& tables);

} // namespace UniSearch::Dictionary
