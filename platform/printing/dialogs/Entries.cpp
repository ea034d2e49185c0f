#include "platform/printing/dialogs/Entries.h"

#include <algorithm>

namespace Platform {
namespace {

constexpr std::size_t kMostRanges = 1024;
constexpr DWORD kMostMillimetres = 999;
constexpr int kHundredths = 100;
constexpr std::size_t kDecimals = 2;

std::wstring_view Trimmed(std::wstring_view text) {
    const std::size_t first = text.find_first_not_of(L' ');
    return first == text.npos ? std::wstring_view() : text.substr(first, text.find_last_not_of(L' ') + 1 - first);
}

std::optional<PRINTPAGERANGE> ParseRange(std::wstring_view text, DWORD firstPage, DWORD lastPage) {
    const std::size_t dash = text.find_first_of(L"-–");
    const auto from = ParseCount(text.substr(0, dash), firstPage, lastPage);
    const auto to = from && dash != text.npos ? ParseCount(text.substr(dash + 1), *from, lastPage) : from;
    return to ? std::optional(PRINTPAGERANGE{*from, *to}) : std::nullopt;
}

} // namespace

std::optional<DWORD> ParseCount(std::wstring_view text, DWORD least, DWORD most) {
    text = Trimmed(text);
    std::uint64_t count = 0;
    for (const wchar_t digit : text) {
        if (digit < L'0' || digit > L'9')
            return std::nullopt;
        count = count * 10 + (digit - L'0');
        if (count > most)
            return std::nullopt;
    }
    return text.empty() || count < least ? std::nullopt : std::optional(static_cast<DWORD>(count));
}

std::optional<std::vector<PRINTPAGERANGE>> ParsePageRanges(std::wstring_view text, DWORD firstPage, DWORD lastPage) {
    std::vector<PRINTPAGERANGE> ranges;
    for (std::size_t start = 0; start <= text.size();) {
        const std::size_t end = std::min(text.find_first_of(L",;", start), text.size());
        const auto range = ParseRange(text.substr(start, end - start), firstPage, lastPage);
        if (!range || ranges.size() == kMostRanges)
            return std::nullopt;
        ranges.push_back(*range);
        start = end + 1;
    }
    return ranges;
}

std::optional<int> ParseMillimetres(std::wstring_view text) {
    text = Trimmed(text);
    const std::size_t comma = text.find_first_of(L",.");
    std::wstring decimals(comma == text.npos ? std::wstring_view() : text.substr(comma + 1));
    if (decimals.size() > kDecimals || decimals.starts_with(L' '))
        return std::nullopt;
    decimals.resize(kDecimals, L'0');

    const auto whole = ParseCount(text.substr(0, comma), 0, kMostMillimetres);
    const auto fraction = ParseCount(decimals, 0, kHundredths);
    return whole && fraction ? std::optional<int>(*whole * kHundredths + *fraction) : std::nullopt;
}

std::wstring FormatMillimetres(int hundredths) {
    std::wstring text = std::to_wstring(hundredths / kHundredths);
    if (const int fraction = hundredths % kHundredths) {
        text.append({L',', static_cast<wchar_t>(L'0' + fraction / 10)});
        if (fraction % 10 != 0)
            text.push_back(L'0' + fraction % 10);
    }
    return text;
}

} // namespace Platform
