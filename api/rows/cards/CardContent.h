#pragma once

#include "platform/Types.h"

#include <string_view>

namespace VeskCore {
enum CellAdditionalContentType : LONG;
}

/// What a piece of a card is written for: the screen, print, or the clipboard as HTML or as text. The writers of this
/// folder have no form of their own for a pinned card: ask for the screen's.
using CardContent = VeskCore::CellAdditionalContentType;

/// How the links that the writers make begin. What follows is escaped for HTML, and so reaches a handler as plain text.
namespace CardLink {

/// And the rubric's row.
constexpr std::wstring_view kRubric = L"vesk_rb:";
/// And the key that the block was written with.
constexpr std::wstring_view kWorkTime = L"vesk_wt:";

// And the contact's value.
constexpr std::wstring_view kWeb = L"vesk_wb:";
constexpr std::wstring_view kMail = L"vesk_ml:";
constexpr std::wstring_view kSkype = L"vesk_skype:";
constexpr std::wstring_view kIcq = L"vesk_icq:";
constexpr std::wstring_view kJabber = L"vesk_xmpp:";
constexpr std::wstring_view kCopyContact = L"vesk_copyaddr:";

} // namespace CardLink

/// The pictures that the writers name, which whoever shows their HTML supplies.
namespace CardPicture {

constexpr std::wstring_view kPhone = L"vesk:phone";
constexpr std::wstring_view kFax = L"vesk:fax";
constexpr std::wstring_view kMail = L"vesk:email";
constexpr std::wstring_view kWeb = L"vesk:www";
constexpr std::wstring_view kSkype = L"vesk:skype";
constexpr std::wstring_view kIcq = L"vesk:icq";
constexpr std::wstring_view kJabber = L"vesk:jabber";
constexpr std::wstring_view kCopy = L"vesk:copyaddr";
constexpr std::wstring_view kCopyPressed = L"vesk:copyaddrpressed";
constexpr std::wstring_view kTime = L"vesk::time";
constexpr std::wstring_view kTimeCollapsed = L"vesk::time_collapsed";
constexpr std::wstring_view kTimeExpanded = L"vesk::time_expanded";
constexpr std::wstring_view kWorkComment = L"vesk::workcomment";
constexpr std::wstring_view kLunch = L"vesk::lunch";

} // namespace CardPicture
