#include "platform/windows/controls/Letters.h"

#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"

#include <algorithm>

namespace Platform {
namespace {

constexpr DWORD kTypingPause = 1000;

/// On the keys from A to Z.
constexpr std::wstring_view kRussianLetters = L"фисвуапршолдьтщзйкыегмцчня";

constexpr std::pair<WPARAM, wchar_t> kOtherRussianKeys[] = {
    {VK_OEM_3, L'ё'}, {VK_OEM_4, L'х'},     {VK_OEM_6, L'ъ'},     {VK_OEM_1, L'ж'},
    {VK_OEM_7, L'э'}, {VK_OEM_COMMA, L'б'}, {VK_OEM_PERIOD, L'ю'}};

bool KeyBears(WPARAM key, wchar_t letter) {
    if (key >= 'A' && key <= 'Z')
        return letter == FoldCase(static_cast<wchar_t>(key)) || letter == kRussianLetters[key - 'A'];
    if (key >= '0' && key <= '9')
        return letter == static_cast<wchar_t>(key);
    return std::ranges::count(kOtherRussianKeys, std::pair(key, letter)) > 0;
}

} // namespace

wchar_t MnemonicOf(std::wstring_view text) {
    for (std::size_t at = text.find(L'&'); at != text.npos && at + 1 < text.size(); at = text.find(L'&', at + 2))
        if (text[at + 1] != L'&')
            return FoldCase(text[at + 1]);
    return 0;
}

bool NamesLetter(UINT message, WPARAM code, wchar_t letter) {
    return letter && (message == WM_CHAR ? FoldCase(static_cast<wchar_t>(code)) == letter : KeyBears(code, letter));
}

std::optional<int> TypeAhead::Find(wchar_t letter, int current, int count,
                                   const std::function<std::wstring(int)>& textOf) {
    const DWORD now = GetTickCount();
    if (now - std::exchange(m_lastTime, now) > kTypingPause)
        m_typed.clear();
    if (letter < L' ' || (letter == L' ' && m_typed.empty()))
        return std::nullopt;
    m_typed += FoldCase(letter);

    const bool stepping = m_typed.find_first_not_of(m_typed.front()) == m_typed.npos;
    const std::wstring sought = stepping ? m_typed.substr(0, 1) : m_typed;
    const int first = std::max(0, stepping ? current + 1 : current);
    for (int tried = 0; tried < count; ++tried)
        if (const int row = (first + tried) % count; FoldCase(textOf(row)).starts_with(sought))
            return row;
    return std::nullopt;
}

} // namespace Platform
