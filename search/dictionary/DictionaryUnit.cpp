#include "search/dictionary/DictionaryUnit.h"

#include "search/dictionary/ImageReader.h"

namespace UniSearch::Dictionary::Binary::Impl {

DictionaryUnit::DictionaryUnit(Tesvil::byte_span image) {
    const ImageHeader& header = ReadSection<ImageHeader>(image, {.offset = 0, .count = 1}).front();
    if (header.signature != kSignature)
        ThrowDamagedImage();
    m_words = {ReadSection<char16_t>(image, header.letters), ReadSection<WordRecord>(image, header.words)};
    for (const TableRecord& record : ReadSection<TableRecord>(image, header.tables)) {
        if (record.parent != kNone && record.parent >= m_tables.size())
            ThrowDamagedImage();
        m_tables.emplace_back(image, record, record.parent == kNone ? nullptr : &m_tables[record.parent]);
    }
}

void DictionaryUnit::GetTables(TableList& tables) const {
    tables.clear();
    for (const DictionaryTable& table : m_tables)
        tables.push_back(&table);
}

} // namespace UniSearch::Dictionary::Binary::Impl
