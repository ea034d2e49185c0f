#pragma once

#include "map/engine/data/coders/JQCompressor.h"
#include "map/engine/data/coders/JQHuffmanTree.h"

#include <map>

namespace jqMap::jqcmp {

/// Counts symbols; their indexes are their positions in ascending order.
template <class Symbol>
class JQFreqTable {
public:
    void Add(const Symbol& symbol, std::uint32_t times = 1) { m_entries[symbol].count += times; }

    /// Fills both lists by index.
    void AssignIndexes(std::vector<Symbol>& symbols, std::vector<std::uint32_t>& counts) {
        for (auto& [symbol, entry] : m_entries) {
            entry.index = static_cast<std::uint32_t>(symbols.size());
            symbols.push_back(symbol);
            counts.push_back(entry.count);
        }
    }

    std::uint32_t IndexOf(const Symbol& symbol) const {
        const auto found = m_entries.find(symbol);
        if (found == m_entries.end())
            throw JqException(L"Value not found in freq tqble");
        return found->second.index;
    }

private:
    struct Entry {
        std::uint32_t index = 0;
        std::uint32_t count = 0;
    };

    std::map<Symbol, Entry> m_entries;
};

/// What the coders share that turn values into symbols: the flags, the tree and the table of symbols.
/// A symbol is a byte (std::uint8_t), a class of integers (std::uint32_t) or a word (std::string).
template <class Symbol>
class JQBaseHuffmanCompressor : public JQCompressor {
public:
    void LoadTables(BitReader& reader) override;

protected:
    /// With `repeat`, a value that equals the one before it costs one bit. With `fullIndex`, all symbols of
    /// FullAlphabet are in the tree and none are listed.
    JQBaseHuffmanCompressor(bool repeat, bool fullIndex) : m_repeat(repeat), m_fullIndex(fullIndex) {}

    virtual std::vector<Symbol> FullAlphabet() const = 0;
    void WriteParams(BitWriter& writer) const override;
    void ReadParams(BitReader& reader) override;

    // Encoding: count every symbol, write the tables, then write the symbols.
    void CountSymbol(const Symbol& symbol) { m_frequencies.Add(symbol); }
    void WriteTables(BitWriter& writer);
    void WriteSymbol(const Symbol& symbol, BitWriter& writer) const {
        m_tree.WriteCode(m_frequencies.IndexOf(symbol), writer);
    }

    bool ReadRepeatBit() { return m_repeat && m_reader->ReadFlag(); }
    const Symbol& ReadSymbol() { return m_symbols[m_tree.Decode(*m_reader)]; }

    bool m_repeat;
    std::vector<Symbol> m_symbols;
    JQHuffmanTree m_tree;
    BitReader* m_reader = nullptr;

private:
    bool m_fullIndex;
    JQFreqTable<Symbol> m_frequencies;
};

} // namespace jqMap::jqcmp
