#include "ui/search/items/NormalisePhone.h"

#include "core/text/Characters.h"
#include "core/text/Replace.h"

#include <algorithm>

namespace {

constexpr std::size_t kLeastDigits = 5;

/// Cards set numbers with the minus sign, and other texts with any of the hyphens and dashes.
bool IsDash(wchar_t character) {
    return character == L'-' || character == L'\u2212' || (character >= L'\u2010' && character <= L'\u2015');
}

} // namespace

std::wstring NormalisePhone(std::wstring_view text) {
    std::wstring phone(text);
    std::erase_if(phone, [](wchar_t each) { return IsDash(each) || IsSpace(each); });

    if (const std::size_t codeEnd = phone.find(L')', phone.find(L'(')); codeEnd != std::wstring::npos)
        phone.erase(0, codeEnd + 1);
    ReplaceAll(phone, L"+7", L"8");
    return phone;
}

bool IsPhoneLike(std::wstring_view text) {
    const std::wstring phone = NormalisePhone(text);
    return phone.size() >= kLeastDigits && std::ranges::all_of(phone, IsDigit);
}
