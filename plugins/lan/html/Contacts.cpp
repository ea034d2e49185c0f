#include "plugins/lan/html/Contacts.h"

#include "plugins/lan/html/Elements.h"
#include "plugins/shared/text/Escaping.h"

#include <algorithm>

namespace LumoLan {
namespace {

/// The number with its last five digits written together. One with fewer digits gives only those.
std::wstring PackPhoneDigits(std::wstring_view number) {
    constexpr std::size_t kPacked = 5;
    std::wstring digits;
    while (!number.empty() && digits.size() < kPacked) {
        if (const wchar_t letter = number.back(); letter >= L'0' && letter <= L'9')
            digits.insert(digits.begin(), letter);
        number.remove_suffix(1);
    }
    return digits.size() < kPacked ? digits : std::wstring(number) + digits;
}

/// Ends the <nobr> that the phone's line begins with.
std::wstring MakePhoneDesc(const TPhoneRec& phone) {
    std::wstring shown = PackPhoneDigits(phone.Number);
    if (const std::size_t length = shown.size(); length > 4)
        shown.insert(length - 2, L"-").insert(length - 4, L"-");
    else
        shown = phone.Number;
    return L"<b>" + EscapeMarkup(shown) + L"</nobr></b>&nbsp;" + EscapeMarkup(phone.Desc);
}

std::wstring PhoneLine(const TPhoneRec& phone) {
    return L"<nobr>" +
           Tag(L"img", {{L"align", L"middle"},
                        {L"style", L"margin-right:3px;"},
                        {L"title", phone.IsFax ? L"Факс" : L"Телефон"},
                        {L"src", phone.IsFax ? L"r_lumolan_fax" : L"r_lumolan_phone"}}) +
           MakePhoneDesc(phone) + L"<br>";
}

std::wstring ContactLink(std::wstring_view id, std::wstring_view picture, const std::wstring& office,
                         std::wstring_view text, std::wstring_view style) {
    constexpr std::size_t kLongest = 40;
    if (IsAbsent(text))
        return {};
    const std::wstring target = std::wstring(id) + office;
    return Element(L"div", {{L"style", style}},
                   Element(L"a", {{L"id", id}, {L"href", target}, {L"style", L"color:rgb(0, 104, 209);"}},
                           Tag(L"img", {{L"align", L"middle"}, {L"style", L"margin-right:3px;"}, {L"src", picture}}) +
                               EscapeMarkup(text.substr(0, kLongest))));
}

} // namespace

bool IsAbsent(std::wstring_view text) {
    return text.empty() || text == std::wstring_view(L"\0", 1);
}

std::wstring ContactsOf(const TBranchRec& branch, const std::wstring& office, const ContactStyles& styles) {
    std::wstring phones;
    for (const TPhoneRec& phone : branch.Phones)
        phones += PhoneLine(phone);
    if (!phones.empty())
        phones = Element(L"div", {{L"style", styles.phones}}, phones);
    return phones + ContactLink(L"lumolan_website", L"r_lumolan_site", office, branch.Website, styles.link) +
           ContactLink(L"lumolan_emailto", L"r_lumolan_mail", office, branch.EMail, styles.link);
}

const TBranchRec* FindOffice(const TCardRec& card, std::wstring_view number) {
    for (std::size_t i = 0; i < card.Branches.size(); ++i)
        if (std::to_wstring(i) == number)
            return &card.Branches[i];
    return nullptr;
}

} // namespace LumoLan
