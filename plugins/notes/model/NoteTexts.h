#pragma once

#include <string>
#include <string_view>

namespace LumoNotes {

/// Of the program's help.
constexpr const wchar_t* kHelpPage = L"notes.html";

/// Text that has been put in is not searched again.
void ReplaceAllText(std::wstring& text, std::wstring_view from, std::wstring_view to);

/// A line feed becomes "<br/>", and a carriage return nothing.
std::wstring EscapeHtml(std::wstring text);
std::wstring UnescapeHtml(std::wstring text);

/// Whether it has no letter or sign. A category cannot be named so, since a file would not keep the name.
bool IsBlank(std::wstring_view text);

/// Latin and Russian letters.
std::wstring ToUpperForMatch(std::wstring text);
/// Whether the text, in upper case, contains the other one, which is in upper case already.
bool MatchesUpper(std::wstring_view text, std::wstring_view upperCased);

/// "3 заметки", with "&nbsp;" in place of the blank for HTML.
std::wstring NotesCountText(int count, bool nonBreaking = false);

/// What a search asks for.
enum class CriterionKind { Text, Category };
std::wstring CriterionName(CriterionKind kind);

} // namespace LumoNotes
