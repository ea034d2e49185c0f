#pragma once

#include <concepts>
#include <stdexcept>
#include <string>

namespace Feedback {

/// Values one after the other in a text, each text with its length before it. The same calls write them and read them
/// back. Reading throws for a text that ends too early or holds other values.
class PackedText {
public:
    PackedText() = default;
    explicit PackedText(std::wstring text) : m_isReading(true), m_text(std::move(text)) {}

    void Value(std::wstring& text);

    template <class Number>
    requires std::integral<Number> || std::is_enum_v<Number>
    void Value(Number& number) {
        if (m_isReading)
            number = static_cast<Number>(ReadNumber());
        else
            m_text += std::to_wstring(static_cast<long long>(number)) + L' ';
    }

    /// Of a list that follows.
    void Size(std::size_t& size);

    void Values(auto&... values) { (Value(values), ...); }

    bool IsReading() const { return m_isReading; }
    bool IsAtEnd() const { return m_position == m_text.size(); }
    const std::wstring& Text() const { return m_text; }

private:
    long long ReadNumber();

    bool m_isReading = false;
    std::wstring m_text;
    std::size_t m_position = 0;
};

} // namespace Feedback
