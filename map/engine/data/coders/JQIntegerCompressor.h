#pragma once

#include "map/engine/data/coders/JQBaseHuffmanCompressor.h"

#include <optional>

namespace jqMap::jqcmp {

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

    std::int32_t DecodeNext() {
        if (!ReadRepeatBit())
            m_previous = Reference() + DecodeValue();
        return static_cast<std::int32_t>(m_previous);
    }

    /// The value that DecodeNext gave last. Besides the reader's position, what follows depends on nothing else.
    std::uint32_t GetPrevious() const { return m_previous; }
    void SetPrevious(std::uint32_t value) { m_previous = value; }

private:
    static constexpr std::uint32_t kLowBit = 1;
    static constexpr std::uint32_t kNegative = 2;
    static constexpr std::uint32_t kSymbolsPerSize = 4;
    static constexpr std::uint32_t kSymbolCount = 124;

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

    std::uint32_t DecodeValue() {
        const std::uint32_t symbol = ReadSymbol();
        const unsigned digits = symbol / kSymbolsPerSize;
        const std::uint32_t magnitude = digits == 0 ? 0 : m_reader->ReadBits(digits - 1) | 1u << (digits - 1);
        const std::uint32_t signBits = -(symbol / kNegative & 1);
        return (magnitude ^ signBits) << 1 | (symbol & kLowBit);
    }

    // Unsigned, since differences wrap round.
    std::uint32_t m_base;
    std::uint32_t m_previous = 0;
    bool m_baseMode;
    bool m_first = true;
};

} // namespace jqMap::jqcmp
