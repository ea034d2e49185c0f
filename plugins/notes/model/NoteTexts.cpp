#include "plugins/notes/model/NoteTexts.h"

#include <algorithm>

namespace LumoNotes {
namespace {

struct Replacement {
    std::wstring_view from, to;
};

// Each replacement works on what those before it have left.
constexpr Replacement kEscapes[] = {{L"&", L"&amp;"},   {L">", L"&gt;"},   {L"<", L"&lt;"},
                                    {L"\"", L"&quot;"}, {L"\n", L"<br/>"}, {L"\r", L""}};
constexpr Replacement kUnescapes[] = {
    {L"<br/>", L"\n"}, {L"&gt;", L">"}, {L"&lt;", L"<"}, {L"&quot;", L"\""}, {L"&amp;", L"&"}};

wchar_t ToUpper(wchar_t letter) {
    if ((letter >= L'а' && letter <= L'я') || (letter >= L'a' && letter <= L'z'))
        return letter - 0x20;
    return letter == L'ё' ? L'Ё' : letter;
}

std::wstring NotesWord(int count) {
    const int tens = count / 10 % 10, ones = count % 10;
    if (tens == 1 || ones < 1 || ones > 4)
        return L"заметок";
    return ones == 1 ? L"заметка" : L"заметки";
}

} // namespace

void ReplaceAllText(std::wstring& text, std::wstring_view from, std::wstring_view to) {
    std::wstring result;
    std::size_t done = 0;
    for (std::size_t found; (found = text.find(from, done)) != text.npos; done = found + from.size())
        result.append(text, done, found - done).append(to);
    if (done != 0)
        text = result.append(text, done);
}

std::wstring EscapeHtml(std::wstring text) {
    for (const auto& [from, to] : kEscapes)
        ReplaceAllText(text, from, to);
    return text;
}

std::wstring UnescapeHtml(std::wstring text) {
    for (const auto& [from, to] : kUnescapes)
        ReplaceAllText(text, from, to);
    return text;
}

bool IsBlank(std::wstring_view text) {
    return text.find_first_not_of(L" \r\n\t") == text.npos;
}

std::wstring ToUpperForMatch(std::wstring text) {
    std::ranges::transform(text, text.begin(), ToUpper);
    return text;
}

bool MatchesUpper(std::wstring_view text, std::wstring_view upperCased) {
    const auto same = [](wchar_t letter, wchar_t upper) { return ToUpper(letter) == upper; };
    return upperCased.empty() || !std::ranges::search(text, upperCased, same).empty();
}

std::wstring NotesCountText(int count, bool nonBreaking) {
    return std::to_wstring(count) + (nonBreaking ? L"&nbsp;" : L" ") + NotesWord(count);
}

std::wstring CriterionName(CriterionKind kind) {
    return kind == CriterionKind::Text ? L"Velm.SampleSearch.Criterion.ByText" : L"Velm.SampleSearch.Criterion.ByColor";
}

} // namespace LumoNotes
