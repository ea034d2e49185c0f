#pragma once

#include <string>
#include <string_view>

/// Replaces the occurrences from left to right; a replacement is not searched again. An empty search text does nothing.
void ReplaceAll(std::wstring& text, std::wstring_view searched, std::wstring_view replacement);

/// Fills several placeholders of one text in a row.
class TextReplacer {
public:
    explicit TextReplacer(std::wstring& text) : m_text(text) {}

    TextReplacer& Replace(std::wstring_view searched, std::wstring_view replacement) {
        ReplaceAll(m_text, searched, replacement);
        return *this;
    }

private:
    std::wstring& m_text;
};

/// A text that is too long is cut at the end of a word and gets "...". The result is never longer than the maximum.
std::wstring TruncateWithEllipsis(std::wstring_view text, std::size_t maximum);
