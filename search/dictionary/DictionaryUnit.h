#pragma once

#include "core/file/Bytes.h"
#include "search/dictionary/DictionaryTable.h"
#include "search/dictionary/WordList.h"

#include <deque>

namespace UniSearch::Dictionary::Binary::Impl {

/// The compiled dictionary over a read-only image (search/FORMAT.md). It never changes, so threads may share it.
class DictionaryUnit {
public:
    /// Reads only the header and the table records, and throws Tesvil::exception when they are damaged.
    /// The image starts at a multiple of 4 and outlives the unit.
    explicit DictionaryUnit(Tesvil::byte_span image);
    DictionaryUnit(const DictionaryUnit&) = delete;
    DictionaryUnit& operator=(const DictionaryUnit&) = delete;

    /// The tables live as long as the unit. A parent comes before its children.
    void GetTables(TableList& tables) const;
    const WordList& GetWords() const { return m_words; }

private:
    WordList m_words;
    std::deque<DictionaryTable> m_tables;
};

} // namespace UniSearch::Dictionary::Binary::Impl
