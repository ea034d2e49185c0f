#include "map/engine/data/coders/JQBaseHuffmanCompressor.h"

#include <algorithm>

namespace jqMap::jqcmp {
namespace {

// The three forms of the symbol table, after its count.

void WriteSymbols(const std::vector<std::uint8_t>& bytes, BitWriter& writer) {
    writer.WriteRaw(bytes.data(), bytes.size() * 8);
}

void WriteSymbols(const std::vector<std::uint32_t>& numbers, BitWriter& writer) {
    for (const std::uint32_t number : numbers)
        writer.WriteVarUInt(number);
}

void WriteSymbols(const std::vector<std::string>& words, BitWriter& writer) {
    std::vector<std::uint8_t> bytes;
    for (const std::string& word : words)
        bytes.insert(bytes.end(), word.c_str(), word.c_str() + word.size() + 1);
    writer.WriteVarUInt(static_cast<std::uint32_t>(bytes.size()));
    WriteSymbols(bytes, writer);
}

void ReadSymbols(std::vector<std::uint8_t>& bytes, std::uint32_t count, BitReader& reader) {
    bytes = reader.ReadRaw(count);
}

void ReadSymbols(std::vector<std::uint32_t>& numbers, std::uint32_t count, BitReader& reader) {
    while (numbers.size() < count)
        numbers.push_back(reader.ReadVarUInt());
}

void ReadSymbols(std::vector<std::string>& words, std::uint32_t count, BitReader& reader) {
    const std::uint32_t declaredSize = reader.ReadVarUInt();
    std::uint64_t size = 0;
    while (words.size() < count) {
        std::string& word = words.emplace_back();
        while (const std::uint32_t letter = reader.ReadBits(8))
            word += static_cast<char>(letter);
        size += word.size() + 1;
    }
    if (size > declaredSize)
        throw JqException(kCorruptedTable);
}

} // namespace

template <class Symbol>
void JQBaseHuffmanCompressor<Symbol>::WriteParams(BitWriter& writer) const {
    writer.WriteFlag(m_repeat);
    writer.WriteFlag(m_fullIndex);
    writer.WriteFlag(false); // a third flag, which means nothing
}

template <class Symbol>
void JQBaseHuffmanCompressor<Symbol>::ReadParams(BitReader& reader) {
    m_repeat = reader.ReadFlag();
    m_fullIndex = reader.ReadFlag();
    reader.ReadFlag();
}

template <class Symbol>
void JQBaseHuffmanCompressor<Symbol>::WriteTables(BitWriter& writer) {
    if (m_fullIndex) {
        for (const Symbol& symbol : FullAlphabet())
            m_frequencies.Add(symbol, 0);
    }
    std::vector<std::uint32_t> counts;
    m_symbols.clear();
    m_frequencies.AssignIndexes(m_symbols, counts);
    m_tree = BuildHuffmanTree(counts);

    WriteParams(writer);
    m_tree.WriteTable(writer);
    if (m_fullIndex)
        return;
    writer.WriteVarUInt(static_cast<std::uint32_t>(m_symbols.size()));
    WriteSymbols(m_symbols, writer);
}

template <class Symbol>
void JQBaseHuffmanCompressor<Symbol>::LoadTables(BitReader& reader) {
    ReadParams(reader);
    m_tree.loadTable(reader);
    m_symbols.clear();
    if (m_fullIndex)
        m_symbols = FullAlphabet();
    else
        ReadSymbols(m_symbols, reader.ReadVarUInt(), reader);
    if (std::ranges::max(m_tree.GetLeaves()) >= m_symbols.size())
        throw JqException(kCorruptedTable);
    m_reader = &reader;
}

template class JQBaseHuffmanCompressor<std::uint8_t>;
template class JQBaseHuffmanCompressor<std::uint32_t>;
template class JQBaseHuffmanCompressor<std::string>;

} // namespace jqMap::jqcmp
