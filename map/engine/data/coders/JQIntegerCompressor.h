#pragma once

#include "map/engine/data/coders/JQBaseHuffmanCompressor.h"

#include <optional>

namespace jqMap::jqcmp {

/// A symbol stands for all numbers of one size, sign and lowest bit. The extra bits tell which of them is meant.
struct IntegerSymbol {
    static constexpr std::uint32_t kLowBit = 1;
    static constexpr std::uint32_t kNegative = 2;
    static constexpr std::uint32_t kSymbolsPerSize = 4;
    static constexpr std::uint32_t kCount = 124;

    std::uint32_t Join(std::uint64_t extra) const {
        return number ^ static_cast<std::uint32_t>(extra & ((std::uint64_t{1} << extraCount) - 1)) << 1;
    }

    std::uint32_t number = 0; ///< the one whose extra bits are 0
    unsigned extraCount = 0;
};

inline constexpr auto kIntegerSymbols = [] {
    std::array<IntegerSymbol, IntegerSymbol::kCount> symbols;
    for (std::uint32_t symbol = 0; symbol < symbols.size(); ++symbol) {
        const unsigned digits = symbol / IntegerSymbol::kSymbolsPerSize;
        const std::uint32_t magnitude = digits == 0 ? 0 : 1u << (digits - 1);
        const std::uint32_t number = symbol & IntegerSymbol::kNegative ? ~magnitude : magnitude;
        symbols[symbol] = {number << 1 | (symbol & IntegerSymbol::kLowBit), digits == 0 ? 0 : digits - 1};
    }
    return symbols;
}();

/// Codes an integer as a symbol for its size, sign and lowest bit, followed by its other bits.
class JQIntegerCompressor final : public JQBaseHuffmanCompressor<std::uint32_t> {
public:
    /// Values are coded as their difference from `base`; without one, from the value before.
    explicit JQIntegerCompressor(bool repeat = false, bool fullIndex = false, std::optional<std::int32_t> base = 0);

    std::string_view GetName() const override { return kIntegerCoder; }
    bool Compress(std::span<const JQValue> values, BitWriter& writer) override;
    void LoadTables(BitReader& reader) override;
    bool Decode(JQDestination destination, bool& isNull) override;

    /// Compress in two steps, for those who mix the values with others: the tables, then each value in turn.
    void PrepareTables(std::span<const std::int32_t> values, BitWriter& writer);
    void EncodeNext(std::int32_t value, BitWriter& writer);

    bool DecodeIntegers(std::span<std::int32_t> values) override;

    std::int32_t DecodeNext() {
        const std::uint64_t bits = m_reader->PeekWord();
        const unsigned flagCount = m_repeat;
        if (flagCount & bits)
            m_reader->SkipBits(flagCount);
        else
            m_previous = Reference() + DecodeValue(bits >> flagCount, flagCount);
        return static_cast<std::int32_t>(m_previous);
    }

    /// The value that DecodeNext gave last. Besides the reader's position, what follows depends on nothing else.
    std::uint32_t GetPrevious() const { return m_previous; }
    void SetPrevious(std::uint32_t value) { m_previous = value; }

private:
    struct Split {
        std::uint32_t symbol;
        std::uint32_t extra;
        unsigned extraCount;
    };

    static Split SplitValue(std::uint32_t value);
    std::vector<std::uint32_t> FullAlphabet() const override;
    void WriteParams(BitWriter& writer) const override;
    void ReadParams(BitReader& reader) override;
    void Restart();
    /// The difference to be coded; nothing for a repeated value.
    std::optional<std::uint32_t> DeltaEncode(std::uint32_t value);
    std::uint32_t Reference() const { return m_baseMode ? m_base : m_previous; }

    std::uint32_t DecodeValue(std::uint64_t bits, unsigned bitsBefore) {
        const JQHuffmanTree::Shortcut code = m_tree.Look(bits);
        if (!code.isLeaf) [[unlikely]]
            return DecodeLongCode(bitsBefore);
        const IntegerSymbol& symbol = kIntegerSymbols[code.target];
        m_reader->SkipBits(bitsBefore + code.length + symbol.extraCount);
        return symbol.Join(bits >> code.length);
    }
    std::uint32_t DecodeLongCode(unsigned bitsBefore);

    // Unsigned, since differences wrap round.
    std::uint32_t m_base;
    std::uint32_t m_previous = 0;
    bool m_baseMode;
    bool m_first = true;
};

} // namespace jqMap::jqcmp
