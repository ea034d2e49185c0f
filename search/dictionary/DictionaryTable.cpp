#include "search/dictionary/DictionaryTable.h"

#include "search/dictionary/ImageReader.h"

#include <algorithm>

namespace UniSearch::Dictionary {

using namespace Binary;

DictionaryTable::DictionaryTable(Tesvil::byte_span image, const TableRecord& record, const DictionaryTable* parent)
    : m_key(Tesvil::as_text(ReadSection<std::uint8_t>(image, record.key))), m_parent(parent),
      m_entries(ReadSection<EntryRecord>(image, record.entries)),
      m_places(ReadSection<std::uint32_t>(image, record.places)),
      m_text(ReadSection<std::uint32_t>(image, record.text)), m_terms(ReadSection<TermRecord>(image, record.terms)),
      m_postings(ReadSection<Posting>(image, record.postings)),
      m_childStarts(ReadSection<std::uint32_t>(image, record.childStarts)),
      m_children(ReadSection<std::uint32_t>(image, record.children)) {
    if (m_entries.empty() || m_terms.empty())
        ThrowDamagedImage();
}

std::span<const std::uint32_t> DictionaryTable::Text(std::uint32_t place) const {
    return Slice(m_text, m_entries[place].firstText, m_entries[place + 1].firstText);
}

std::span<const std::uint32_t> DictionaryTable::ChildrenOf(std::uint32_t parentPlace) const {
    if (std::size_t{parentPlace} + 1 >= m_childStarts.size())
        return {};
    return Slice(m_children, m_childStarts[parentPlace], m_childStarts[parentPlace + 1]);
}

std::span<const TermRecord> DictionaryTable::Terms(WordRange words) const {
    if (words.IsEmpty())
        return {};
    const auto sentinel = m_terms.end() - 1;
    const auto first = std::ranges::lower_bound(m_terms.begin(), sentinel, words.first, {}, &TermRecord::word);
    return {first, std::ranges::lower_bound(first, sentinel, words.end, {}, &TermRecord::word)};
}

std::span<const Posting> DictionaryTable::Postings(const TermRecord& term) const {
    return Slice(m_postings, term.firstPosting, std::next(&term)->firstPosting);
}

} // namespace UniSearch::Dictionary
