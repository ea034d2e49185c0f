#include "map/engine/data/coders/JQTextCompressor.h"

#include <algorithm>
#include <numeric>
#include <optional>

namespace jqMap::jqcmp {
namespace {

/// The word that ends a text.
constexpr std::string_view kSeparator = " ";

/// A tree of one symbol decodes without taking bits, so the end of the block would never stop a damaged text.
constexpr std::size_t kLongestDecodedText = 0xFFFF;

constexpr wchar_t kUnterminatedText[] = L"decode symbol error last symbol not equal zero ";

} // namespace

template <class Symbol>
void JQTextCompressor<Symbol>::WriteParams(BitWriter& writer) const {
    JQBaseHuffmanCompressor<Symbol>::WriteParams(writer);
    writer.WriteVarUInt(m_maxLength);
}

template <class Symbol>
void JQTextCompressor<Symbol>::ReadParams(BitReader& reader) {
    JQBaseHuffmanCompressor<Symbol>::ReadParams(reader);
    m_maxLength = reader.ReadVarUInt();
}

template <class Symbol>
bool JQTextCompressor<Symbol>::Compress(std::span<const JQValue> values, BitWriter& writer) {
    if (values.empty())
        return false;
    std::vector<std::vector<Symbol>> rows; // no symbols for a repeated text
    std::optional<std::string_view> previous;
    for (const JQValue& value : values) {
        std::string_view text = this->ValueOr(value, std::string_view());
        text = text.substr(0, text.find('\0'));
        const bool repeated = this->m_repeat && previous == text.substr(0, m_maxLength);
        previous = text.substr(0, m_maxLength);
        for (const Symbol& symbol : rows.emplace_back(repeated ? std::vector<Symbol>() : SymbolsOf(text)))
            this->CountSymbol(symbol);
    }

    this->WriteTables(writer);
    for (const auto& symbols : rows) {
        if (this->m_repeat)
            writer.WriteFlag(symbols.empty());
        for (const Symbol& symbol : symbols)
            this->WriteSymbol(symbol, writer);
    }
    return true;
}

template <class Symbol>
void JQTextCompressor<Symbol>::LoadTables(BitReader& reader) {
    JQBaseHuffmanCompressor<Symbol>::LoadTables(reader);
    m_previous.clear();
}

template <class Symbol>
bool JQTextCompressor<Symbol>::Decode(JQDestination destination, bool& isNull) {
    if (!std::holds_alternative<std::string*>(destination))
        return false;
    std::string& text = *std::get<std::string*>(destination);
    isNull = false;
    if (this->ReadRepeatBit()) {
        text = m_previous;
        return true;
    }
    text.clear();
    DecodeText(text);
    if (this->m_repeat)
        m_previous.assign(text, 0, m_maxLength);
    return true;
}

template class JQTextCompressor<std::string>;
template class JQTextCompressor<std::uint8_t>;

std::vector<std::string> SplitIntoWords(std::string_view text) {
    std::vector<std::string> words;
    for (std::size_t start = text.find_first_not_of(' '); start != text.npos;) {
        const std::size_t end = text.find(' ', start);
        words.emplace_back(text.substr(start, end - start));
        start = text.find_first_not_of(' ', end);
    }
    return words;
}

std::vector<std::string> JQChWordCompressor::FullAlphabet() const {
    throw JqException(L"Can not determine full index far base class");
}

std::vector<std::string> JQChWordCompressor::SymbolsOf(std::string_view text) const {
    std::vector<std::string> words = SplitIntoWords(text);
    words.emplace_back(kSeparator);
    return words;
}

void JQChWordCompressor::DecodeText(std::string& text) {
    for (std::size_t count = 0; std::max(count, text.size()) <= kLongestDecodedText; ++count) {
        const std::string& word = ReadSymbol();
        if (word == kSeparator)
            return;
        if (!text.empty())
            text += kSeparator;
        text += word;
    }
    throw JqException(kUnterminatedText);
}

std::vector<std::uint8_t> JQCharStringCompressor::FullAlphabet() const {
    std::vector<std::uint8_t> bytes(UINT8_MAX + 1);
    std::iota(bytes.begin(), bytes.end(), 0);
    return bytes;
}

std::vector<std::uint8_t> JQCharStringCompressor::SymbolsOf(std::string_view text) const {
    if (text.size() > kMaxTextLength)
        throw JqException(L"JQSymbolStringFreqTable String too long");
    if (text.size() > m_maxLength)
        throw JqException(L"code symbol error last symbol not equal zero ");
    std::vector<std::uint8_t> bytes(text.begin(), text.end());
    bytes.push_back(0);
    return bytes;
}

void JQCharStringCompressor::DecodeText(std::string& text) {
    while (const std::uint8_t letter = ReadSymbol()) {
        if (text.size() > std::min<std::size_t>(m_maxLength, kLongestDecodedText))
            throw JqException(kUnterminatedText);
        text += static_cast<char>(letter);
    }
}

} // namespace jqMap::jqcmp
