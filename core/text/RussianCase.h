#pragma once

#include <string>
#include <string_view>

// Case and order of the directory's texts, whatever the locale: the space, the Russian alphabet with "ё" after "е",
// Latin letters, digits, then everything else by its code. Only the sign of a comparison means something. A null
// array compares equal to anything.

constexpr wchar_t ToLowerRu(wchar_t unit) {
    if ((unit >= L'А' && unit <= L'Я') || (unit >= L'A' && unit <= L'Z'))
        return unit + (L'a' - L'A');
    return unit == L'Ё' ? L'ё' : unit;
}

constexpr wchar_t ToUpperRu(wchar_t unit) {
    if ((unit >= L'а' && unit <= L'я') || (unit >= L'a' && unit <= L'z'))
        return unit - (L'a' - L'A');
    return unit == L'ё' ? L'Ё' : unit;
}

std::wstring ToLowerRu(std::wstring_view text);
std::wstring ToUpperRu(std::wstring_view text);

/// A number that orders characters as CompareCharRu does, for indexes and sort keys.
constexpr int SortKeyRu(wchar_t unit) {
    enum Group { Space, BeforeYo, Yo, AfterYo, Latin, Digit, Other };
    const wchar_t lower = ToLowerRu(unit);
    Group group = Other;
    if (lower >= L'а' && lower <= L'я')
        group = lower <= L'е' ? BeforeYo : AfterYo;
    else if (lower == L' ')
        group = Space;
    else if (lower >= L'a' && lower <= L'z')
        group = Latin;
    else if (lower >= L'0' && lower <= L'9')
        group = Digit;
    else if (lower == L'ё')
        group = Yo;
    return group << 16 | (lower & 0xFFFF);
}

constexpr int CompareCharRu(wchar_t a, wchar_t b) {
    return a == b ? 0 : SortKeyRu(a) - SortKeyRu(b);
}

constexpr int CompareNoCase(std::wstring_view a, std::wstring_view b) {
    for (std::size_t i = 0; i < a.size() && i < b.size(); ++i)
        if (const int order = CompareCharRu(a[i], b[i]))
            return order;
    return (a.size() > b.size()) - (a.size() < b.size());
}

/// Compares at most count characters.
constexpr int CompareNoCaseN(const wchar_t* a, const wchar_t* b, std::size_t count) {
    if (!a || !b)
        return 0;
    for (; count > 0; --count, ++a, ++b) {
        if (!*a || !*b)
            return (*a != 0) - (*b != 0);
        if (const int order = CompareCharRu(*a, *b))
            return order;
    }
    return 0;
}

constexpr int CompareNoCase(const wchar_t* a, const wchar_t* b) {
    return CompareNoCaseN(a, b, std::wstring_view::npos);
}

constexpr bool StartsWithNoCase(std::wstring_view text, std::wstring_view start) {
    if (text.size() < start.size())
        return false;
    for (std::size_t i = 0; i < start.size(); ++i)
        if (text[i] != start[i] && ToLowerRu(text[i]) != ToLowerRu(start[i]))
            return false;
    return true;
}

constexpr bool EqualNoCase(std::wstring_view a, std::wstring_view b) {
    return a.size() == b.size() && StartsWithNoCase(a, b);
}

/// The index of the first occurrence, or -1. The empty text is found at 0.
constexpr int FindNoCase(std::wstring_view text, std::wstring_view searched) {
    if (searched.empty())
        return 0;
    const wchar_t lower = ToLowerRu(searched[0]);
    const wchar_t upper = ToUpperRu(searched[0]);
    for (std::size_t i = 0; i + searched.size() <= text.size(); ++i)
        if ((text[i] == lower || text[i] == upper) && StartsWithNoCase({&text[i], searched.size()}, searched))
            return static_cast<int>(i);
    return -1;
}

/// As CompareNoCase, but runs of digits compare by their value: "дом 9" comes before "дом 10".
int CompareNatural(std::wstring_view a, std::wstring_view b);
int CompareNatural(const wchar_t* a, const wchar_t* b);

/// Puts prefix and suffix around every occurrence, whatever its case.
void WrapOccurrences(std::wstring& text, std::wstring_view searched, std::wstring_view prefix,
                     std::wstring_view suffix);
