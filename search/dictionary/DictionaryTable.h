#pragma once

#include "core/file/Bytes.h"
#include "search/dictionary/ImageFormat.h"
#include "search/dictionary/WordList.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace UniSearch::Dictionary {

/// What the dictionary knows of one directory table. Its rows are addressed by place: their number, from 0, in the
/// order of their titles. Where the image is damaged the answers are empty or wrong, but never lie outside it.
class DictionaryTable {
public:
    /// Throws when a section is not inside the image, which must outlive the table.
    DictionaryTable(Tesvil::byte_span image, const Binary::TableRecord& record, const DictionaryTable* parent);

    const std::string& GetKey() const { return m_key; }
    /// Null when the rows lie in nothing.
    const DictionaryTable* GetParent() const { return m_parent; }

    std::uint32_t RowCount() const { return static_cast<std::uint32_t>(m_entries.size() - 1); }
    /// Binary::kNone for a row that the table lacks.
    std::uint32_t PlaceOf(std::uint32_t row) const {
        return row - 1 < m_places.size() ? m_places[row - 1] : Binary::kNone;
    }

    /// Both need a place below RowCount. The text is the word numbers of the row's name, then those of each alias
    /// behind a Binary::kNextName.
    const Binary::EntryRecord& Entry(std::uint32_t place) const { return m_entries[place]; }
    std::span<const std::uint32_t> Text(std::uint32_t place) const;

    /// The places of the rows that lie in one of the parent table.
    std::span<const std::uint32_t> ChildrenOf(std::uint32_t parentPlace) const;

    /// Those of the words that occur in this table, and the names that hold one of these.
    std::span<const Binary::TermRecord> Terms(WordRange words) const;
    std::span<const Binary::Posting> Postings(const Binary::TermRecord& term) const;

private:
    std::string m_key;
    const DictionaryTable* m_parent;
    std::span<const Binary::EntryRecord> m_entries; ///< With a sentinel, as are the terms.
    std::span<const std::uint32_t> m_places;
    std::span<const std::uint32_t> m_text;
    std::span<const Binary::TermRecord> m_terms;
    std::span<const Binary::Posting> m_postings;
    std::span<const std::uint32_t> m_childStarts;
    std::span<const std::uint32_t> m_children;
};

using TableList = std::vector<const DictionaryTable*>;

} // namespace UniSearch::Dictionary
