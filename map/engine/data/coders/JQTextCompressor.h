#pragma once

#include "map/engine/data/coders/JQBaseHuffmanCompressor.h"

namespace jqMap::jqcmp {

/// What the two coders of texts share. A null value is the empty text, and a text ends at its first zero byte.
template <class Symbol>
class JQTextCompressor : public JQBaseHuffmanCompressor<Symbol> {
public:
    bool Compress(std::span<const JQValue> values, BitWriter& writer) override;
    void LoadTables(BitReader& reader) override;
    bool Decode(JQDestination destination, bool& isNull) override;

protected:
    JQTextCompressor(std::uint32_t maxLength, bool repeat, bool fullIndex)
        : JQBaseHuffmanCompressor<Symbol>(repeat, fullIndex), m_maxLength(maxLength) {}

    /// With the symbol that ends a text.
    virtual std::vector<Symbol> SymbolsOf(std::string_view text) const = 0;
    /// Appends to an empty text.
    virtual void DecodeText(std::string& text) = 0;

    std::uint32_t m_maxLength;

private:
    void WriteParams(BitWriter& writer) const override;
    void ReadParams(BitReader& reader) override;

    std::string m_previous;
};

/// Codes a text word by word; of its spaces only one between two words comes back.
class JQChWordCompressor final : public JQTextCompressor<std::string> {
public:
    explicit JQChWordCompressor(std::uint32_t maxLength = kMaxTextLength, bool repeat = false)
        : JQTextCompressor(maxLength, repeat, false) {}

    std::string_view GetName() const override { return kWordCoder; }

private:
    std::vector<std::string> FullAlphabet() const override;
    std::vector<std::string> SymbolsOf(std::string_view text) const override;
    void DecodeText(std::string& text) override;
};

/// Codes a text byte by byte.
class JQCharStringCompressor final : public JQTextCompressor<std::uint8_t> {
public:
    explicit JQCharStringCompressor(std::uint32_t maxLength = kMaxTextLength, bool repeat = false,
                                    bool fullIndex = false)
        : JQTextCompressor(maxLength, repeat, fullIndex) {}

    std::string_view GetName() const override { return kCharCoder; }

private:
    std::vector<std::uint8_t> FullAlphabet() const override;
    std::vector<std::uint8_t> SymbolsOf(std::string_view text) const override;
    void DecodeText(std::string& text) override;
};

/// The runs of characters between spaces.
std::vector<std::string> SplitIntoWords(std::string_view text);

} // namespace jqMap::jqcmp
