#include "tools/probe/check/Leftovers.h"

#include "core/text/Conversion.h"

#include <algorithm>
#include <array>
#include <regex>

namespace Probe {
namespace {

constexpr std::wstring_view kBlanks = L" \u00A0";
constexpr std::wstring_view kBreaks = L"\t\r\n";
constexpr std::wstring_view kUnseen = L"\uFEFF\u200B\u200C\u200D\u200E\u200F\u2060";
constexpr std::wstring_view kLookAlikes = L"aceopxyABCEHKMOPT"; // "X" stands in names such as "СмартX".

/// What programs write where there is no value.
constexpr std::array<std::wstring_view, 22> kNoValues = {
    L"#N/A",    L"#Н/Д",    L"#REF!",  L"#ССЫЛКА!",  L"#VALUE!", L"#ЗНАЧ!",  L"#NAME?", L"#ИМЯ?",
    L"#DIV/0!", L"#ДЕЛ/0!", L"#NULL!", L"#ПУСТО!",   L"#NUM!",   L"#ЧИСЛО!", L"NULL",   L"null",
    L"nan",     L"NaN",     L"None",   L"undefined", L"<NA>",    L"########"};

constexpr std::array<std::wstring_view, 7> kEntities = {L"&amp;", L"&quot;",  L"&nbsp;", L"&lt;",
                                                        L"&gt;",  L"&laquo;", L"&#"};

constexpr bool IsLatin(wchar_t unit) {
    return (unit >= L'a' && unit <= L'z') || (unit >= L'A' && unit <= L'Z');
}

constexpr bool IsRussian(wchar_t unit) {
    return (unit >= L'А' && unit <= L'я') || unit == L'ё' || unit == L'Ё';
}

/// "й" and "ё" may be stored as a letter and its mark, which no search takes for the one letter.
bool HasSplitLetter(std::wstring_view text) {
    for (std::size_t i = 1; i < text.size(); ++i)
        if ((text[i] == 0x306 || text[i] == 0x308) && IsRussian(text[i - 1]))
            return true;
    return false;
}

/// A word with Latin letters among Russian ones. A whole Latin part is meant: "АвтоPEX".
bool IsMixed(std::wstring_view word) {
    constexpr std::ptrdiff_t kLatinPart = 3;
    if (std::ranges::none_of(word, IsRussian) || std::ranges::none_of(word, IsLatin))
        return false;
    if (std::ranges::any_of(word,
                            [](wchar_t unit) { return IsLatin(unit) && kLookAlikes.find(unit) == kLookAlikes.npos; }))
        return false;
    const auto first = std::ranges::find_if(word, IsLatin);
    const auto end = std::find_if_not(first, word.end(), IsLatin);
    return end - first < kLatinPart || std::any_of(end, word.end(), IsLatin);
}

std::wstring_view FindMixedWord(std::wstring_view text) {
    const auto isLetter = [](wchar_t unit) { return IsLatin(unit) || IsRussian(unit); };
    for (auto first = std::ranges::find_if(text, isLetter); first != text.end();) {
        const auto end = std::find_if_not(first, text.end(), isLetter);
        if (const std::wstring_view word(first, end); IsMixed(word))
            return word;
        first = std::find_if(end, text.end(), isLetter);
    }
    return {};
}

} // namespace

std::string FindLeftover(std::wstring_view text) {
    if (text.empty())
        return {};
    const auto has = [&](std::wstring_view part) { return text.find(part) != text.npos; };
    if (std::ranges::find(kNoValues, text) != kNoValues.end())
        return "it is \"" + WideToAnsi(text) + "\", which programs write for no value: leave it empty";
    if (text.find_first_of(kBreaks) != text.npos)
        return "it has a line break or a tab";
    if (kBlanks.find(text.front()) != kBlanks.npos || kBlanks.find(text.back()) != kBlanks.npos)
        return "it begins or ends with a blank: \"" + WideToAnsi(text) + '"';
    if (text.find_first_of(kUnseen) != text.npos)
        return "it has a character that nobody sees, nor types: \"" + WideToAnsi(text) + '"';
    if (HasSplitLetter(text))
        return "it has \"й\" or \"ё\" as two characters, so no search finds it: write texts in the normal form NFC";
    if (has(L"\"\""))
        return "it has the doubled quotes of a CSV file: " + WideToAnsi(text);
    if (std::ranges::any_of(kEntities, has))
        return "it has HTML, which readers see as it is: \"" + WideToAnsi(text) + '"';
    const bool hasMarkup = has(L"\\"); // Its letters stand before words.
    if (const std::wstring_view word = FindMixedWord(text); !word.empty() && !hasMarkup)
        return "\"" + WideToAnsi(word) + "\" has Latin letters that look Russian: who types it finds nothing";
    return {};
}

bool IsSpreadsheetNumber(const std::wstring& text) {
    static const std::wregex kNumber(
        LR"(\d+\.0+|\d+[.,]\d+[EeЕ]\+?\d+|\d+[.-](янв|фев|мар|апр|май|июн|июл|авг|сен|окт|ноя|дек)|)"
        LR"(\d+[.-](Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)|\d+[.-]\d+[.-]\d+( 0+:00:00)?)");
    return text.find_first_of(L".,-") != text.npos && std::regex_match(text, kNumber);
}

bool MixesAlphabets(std::wstring_view text) {
    return std::ranges::adjacent_find(text, [](wchar_t a, wchar_t b) {
               return (IsLatin(a) && IsRussian(b)) || (IsRussian(a) && IsLatin(b));
           }) != text.end();
}

bool HasLookAlike(std::wstring_view text) {
    return text.find_first_of(kLookAlikes) != text.npos;
}

} // namespace Probe
