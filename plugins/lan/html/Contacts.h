#pragma once

#include "plugins/lan/files/Records.h"

namespace LumoLan {

/// An empty text or one U+0000, which is how the program is given an empty one.
bool IsAbsent(std::wstring_view text);

/// The styles of an office's phones and of its two links.
struct ContactStyles {
    std::wstring_view phones;
    std::wstring_view link;
};

/// An office's phones, site and mail address, each only when it has some. The links lead to "lumolan_website" and
/// "lumolan_emailto" with `office` after that.
std::wstring ContactsOf(const TBranchRec& branch, const std::wstring& office, const ContactStyles& styles);

/// The office that a link names by its number; null when the card has no such office.
const TBranchRec* FindOffice(const TCardRec& card, std::wstring_view number);

} // namespace LumoLan
