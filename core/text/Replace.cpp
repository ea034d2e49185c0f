#include "core/text/Replace.h"

#include "core/text/Characters.h"

namespace {

/// Drops the last word together with the spaces and punctuation before it.
void DropLastWord(std::wstring_view& text) {
    while (!text.empty() && IsLetterOrDigit(text.back()))
        text.remove_suffix(1);
    while (!text.empty() && !IsLetterOrDigit(text.back()))
        text.remove_suffix(1);
}

} // namespace

void ReplaceAll(std::wstring& text, std::wstring_view searched, std::wstring_view replacement) {
    std::size_t found = searched.empty() ? text.npos : text.find(searched);
    if (found == text.npos)
        return;
    std::wstring result;
    result.reserve(text.size());
    std::size_t copied = 0;
    for (; found != text.npos; found = text.find(searched, copied)) {
        result.append(text, copied, found - copied).append(replacement);
        copied = found + searched.size();
    }
    text = std::move(result.append(text, copied));
}

std::wstring TruncateWithEllipsis(std::wstring_view text, std::size_t maximum) {
    constexpr std::wstring_view kEllipsis = L"...";
    if (text.size() <= maximum)
        return std::wstring(text);
    if (maximum <= kEllipsis.size())
        return std::wstring(kEllipsis.substr(0, maximum));
    while (text.size() > maximum - kEllipsis.size())
        DropLastWord(text);
    return std::wstring(text).append(kEllipsis);
}
