#include "core/text/RussianCase.h"

#include "core/text/Characters.h"

namespace {

/// Takes the run of digits off the start of the text and gives it without its leading zeros.
std::wstring_view TakeNumber(std::wstring_view& text) {
    while (!text.empty() && text.front() == L'0')
        text.remove_prefix(1);
    std::size_t length = 0;
    while (length < text.size() && IsDigit(text[length]))
        ++length;
    const std::wstring_view digits = text.substr(0, length);
    text.remove_prefix(length);
    return digits;
}

int CompareNumbers(std::wstring_view a, std::wstring_view b) {
    if (a.size() != b.size())
        return a.size() < b.size() ? -1 : 1;
    return a.compare(b);
}

} // namespace

std::wstring ToLowerRu(std::wstring_view text) {
    std::wstring result(text);
    for (wchar_t& unit : result)
        unit = ToLowerRu(unit);
    return result;
}

std::wstring ToUpperRu(std::wstring_view text) {
    std::wstring result(text);
    for (wchar_t& unit : result)
        unit = ToUpperRu(unit);
    return result;
}

int CompareNatural(std::wstring_view a, std::wstring_view b) {
    while (!a.empty() && !b.empty()) {
        if (IsDigit(a.front()) && IsDigit(b.front())) {
            if (const int order = CompareNumbers(TakeNumber(a), TakeNumber(b)))
                return order;
            continue;
        }
        if (const int order = CompareCharRu(a.front(), b.front()))
            return order;
        a.remove_prefix(1);
        b.remove_prefix(1);
    }
    return !a.empty() - !b.empty();
}

int CompareNatural(const wchar_t* a, const wchar_t* b) {
    return a && b ? CompareNatural(std::wstring_view(a), std::wstring_view(b)) : 0;
}

void WrapOccurrences(std::wstring& text, std::wstring_view searched, std::wstring_view prefix,
                     std::wstring_view suffix) {
    if (searched.empty())
        return;
    std::wstring result;
    std::wstring_view rest = text;
    for (int at; (at = FindNoCase(rest, searched)) >= 0; rest.remove_prefix(at + searched.size()))
        result.append(rest.substr(0, at)).append(prefix).append(rest.substr(at, searched.size())).append(suffix);
    text = std::move(result.append(rest));
}
