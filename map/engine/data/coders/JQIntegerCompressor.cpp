#include "map/engine/data/coders/JQIntegerCompressor.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <utility>

namespace jqMap::jqcmp {

JQIntegerCompressor::JQIntegerCompressor(bool repeat, bool fullIndex, std::optional<std::int32_t> base)
    : JQBaseHuffmanCompressor(repeat, fullIndex), m_base(base.value_or(0)), m_baseMode(base.has_value()) {}

JQIntegerCompressor::Split JQIntegerCompressor::SplitValue(std::uint32_t value) {
    const bool negative = static_cast<std::int32_t>(value) < 0;
    const std::uint32_t magnitude = (negative ? ~value : value) >> 1;
    const auto digits = static_cast<unsigned>(std::bit_width(magnitude));
    return {digits * IntegerSymbol::kSymbolsPerSize + (negative ? IntegerSymbol::kNegative : 0) +
                (value & IntegerSymbol::kLowBit),
            magnitude, std::max(digits, 1u) - 1};
}

std::vector<std::uint32_t> JQIntegerCompressor::FullAlphabet() const {
    std::vector<std::uint32_t> symbols(IntegerSymbol::kCount);
    std::iota(symbols.begin(), symbols.end(), 0);
    return symbols;
}

void JQIntegerCompressor::WriteParams(BitWriter& writer) const {
    JQBaseHuffmanCompressor::WriteParams(writer);
    writer.WriteFlag(m_baseMode);
    writer.WriteVarUInt(m_base);
}

void JQIntegerCompressor::ReadParams(BitReader& reader) {
    JQBaseHuffmanCompressor::ReadParams(reader);
    m_baseMode = reader.ReadFlag();
    m_base = reader.ReadVarUInt();
}

void JQIntegerCompressor::Restart() {
    m_previous = 0;
    m_first = true;
}

std::optional<std::uint32_t> JQIntegerCompressor::DeltaEncode(std::uint32_t value) {
    if (!std::exchange(m_first, false) && m_repeat && value == m_previous)
        return std::nullopt;
    const std::uint32_t difference = value - Reference();
    m_previous = value;
    return difference;
}

void JQIntegerCompressor::PrepareTables(std::span<const std::int32_t> values, BitWriter& writer) {
    Restart();
    for (const std::int32_t value : values) {
        if (const auto difference = DeltaEncode(value))
            CountSymbol(SplitValue(*difference).symbol);
    }
    WriteTables(writer);
    Restart();
}

void JQIntegerCompressor::EncodeNext(std::int32_t value, BitWriter& writer) {
    const auto difference = DeltaEncode(value);
    if (m_repeat)
        writer.WriteFlag(!difference);
    if (!difference)
        return;
    const Split split = SplitValue(*difference);
    WriteSymbol(split.symbol, writer);
    writer.WriteBits(split.extra, split.extraCount);
}

bool JQIntegerCompressor::Compress(std::span<const JQValue> values, BitWriter& writer) {
    if (values.empty())
        return false;
    std::vector<std::int32_t> numbers;
    for (const JQValue& value : values)
        numbers.push_back(ValueOr(value, kNullInteger));
    PrepareTables(numbers, writer);
    for (const std::int32_t number : numbers)
        EncodeNext(number, writer);
    return true;
}

void JQIntegerCompressor::LoadTables(BitReader& reader) {
    JQBaseHuffmanCompressor::LoadTables(reader);
    if (std::ranges::max(m_symbols) >= IntegerSymbol::kCount)
        throw JqException(kCorruptedTable);
    m_tree.Relabel(m_symbols);
    m_symbols = std::vector<std::uint32_t>();
    Restart();
}

std::uint32_t JQIntegerCompressor::DecodeLongCode(unsigned bitsBefore) {
    m_reader->SkipBits(bitsBefore);
    const IntegerSymbol& symbol = kIntegerSymbols[m_tree.Decode(*m_reader)];
    return symbol.Join(m_reader->ReadBits(symbol.extraCount));
}

bool JQIntegerCompressor::Decode(JQDestination destination, bool& isNull) {
    const auto number = std::get_if<std::int32_t*>(&destination);
    if (!number)
        return false;
    **number = DecodeNext();
    isNull = **number == kNullInteger;
    return true;
}

bool JQIntegerCompressor::DecodeIntegers(std::span<std::int32_t> values) {
    for (std::int32_t& value : values)
        value = DecodeNext();
    return true;
}

} // namespace jqMap::jqcmp
