#include "platform/objects/TimeText.h"
#include "platform/text/LetterCase.h"
#include "plugins/lan/html/Contacts.h"
#include "plugins/lan/html/Elements.h"
#include "plugins/lan/html/THTMLMaker.h"
#include "plugins/shared/text/Escaping.h"

namespace LumoLan {
namespace {

constexpr std::wstring_view kCellStyle = L"margin-left:4px; margin-right:4px; ";
constexpr std::wstring_view kPlainStyle = L"font-weight:normal; color:rgb(0, 0, 0); ";
constexpr std::wstring_view kLinkStyle = L"color:rgb(7, 97, 59);";

std::wstring MakeCRLF(std::wstring_view text) {
    std::wstring html;
    for (const wchar_t letter : text) {
        if (letter == L'\n')
            html += L"<br>";
        else
            html += letter;
    }
    return html;
}

std::wstring MakeAddress(std::wstring_view cityName, const TNumberRec& number) {
    const TStreetRec& street = *number.Owner;
    const std::wstring& city = street.Owner->Name;
    const std::wstring address = number.Name.empty() ? street.Name : street.Name + L", " + number.Name;
    return city.empty() || Platform::EqualInAnyCase(city, cityName) ? address : city + L", " + address;
}

std::wstring AddressLine(std::wstring_view cityName, const TNumberRec* number, std::wstring_view office) {
    if (!number)
        return {};
    const std::wstring target = L"lumolan_address" + std::wstring(office);
    return Element(
        L"div", {{L"style", L"color:rgb(7, 97, 59); margin-left:6px; padding-top:3px; padding-bottom:3px;"}},
        Element(L"a", {{L"id", L"lumolan_address"}, {L"href", target}, {L"style", kLinkStyle}},
                Tag(L"img", {{L"align", L"middle"}, {L"style", L"margin-right:3px;"}, {L"src", L"r_lumolan_address"}}) +
                    EscapeMarkup(MakeAddress(cityName, *number))));
}

std::wstring MakeBranches(std::wstring_view cityName, const TAddrTableRec& table, const TCardRec& card) {
    constexpr ContactStyles kStyles{L"color:rgb(0, 0, 0); margin-left:15px; ",
                                    L"color:rgb(7, 97, 59); margin-left:15px; "};
    std::wstring html;
    for (std::size_t i = 0; i < card.Branches.size(); ++i) {
        const TBranchRec& branch = card.Branches[i];
        const std::wstring office = std::to_wstring(i);
        html +=
            Rule() + AddressLine(cityName, table.Find(branch.Address), office) + ContactsOf(branch, office, kStyles);
    }
    return html;
}

/// Nothing when the date is not known.
std::wstring DateBlock(DATE date) {
    SYSTEMTIME time;
    if (date == 0 || !VariantTimeToSystemTime(date, &time))
        return {};
    const std::wstring text = Platform::DateTimeText(time);
    return Element(L"div", {{L"style", L"color:rgb(7, 97, 59); padding-bottom:5px; "}},
                   Rule() + L"Данные от " + text.substr(0, text.find(L' ')));
}

/// The unfolded card's logo, title and description.
std::wstring Header(const TCardRec& card, std::initializer_list<Attribute> attributes, std::wstring_view logoAlign) {
    std::wstring html =
        Tag(L"img", {{L"align", logoAlign}, {L"style", L"margin-right:5px;"}, {L"src", card.Reserved}}) +
        EscapeMarkup(card.Title);
    if (!IsAbsent(card.Description))
        html += Rule() + Element(L"div", {{L"style", kPlainStyle}}, MakeCRLF(EscapeMarkup(card.Description)));
    return Element(L"div", attributes, html + Rule());
}

std::wstring CommentsBlock(const TCardRec& card, std::wstring_view end) {
    if (IsAbsent(card.Comments))
        return {};
    return Element(L"div", {{L"style", kPlainStyle}}, MakeCRLF(EscapeMarkup(card.Comments)).append(end));
}

std::wstring LineOf(const std::wstring& text, std::wstring_view end = L"\r\n\r\n") {
    return IsAbsent(text) ? std::wstring() : text + std::wstring(end);
}

std::wstring OfficeText(const TAddrTableRec& table, const TBranchRec& branch) {
    std::wstring text;
    if (const TNumberRec* number = table.Find(branch.Address))
        text = LineOf(MakeAddress({}, *number));
    for (const TPhoneRec& phone : branch.Phones) {
        if (!IsAbsent(phone.Number))
            text += (phone.IsFax ? L"факс: \t" : L"тлф: \t") + phone.Number + L" " + phone.Desc + L"\r\n";
    }
    const std::wstring addresses = LineOf(branch.EMail, L"\r\n") + LineOf(branch.Website, L"");
    return text + (addresses.empty() ? L"" : L"\r\n") + addresses + L"\r\n\r\n";
}

} // namespace

std::wstring THTMLMaker::MakeDirHeader(const TCardRec& card) {
    return Element(
        L"div", {{L"style", kCellStyle}},
        Element(L"div",
                {{L"id", L"lumolan_header"},
                 {L"style", L"font-weight:bold; color:rgb(7, 97, 58); padding-top:4px; padding-bottom:4px; "}},
                Tag(L"img", {{L"align", L"middle"}, {L"style", L"margin-right:5px; "}, {L"src", card.Reserved}}) +
                    EscapeMarkup(card.Title)));
}

std::wstring THTMLMaker::MakeDirContent(std::wstring_view cityName, const TAddrTableRec& table, const TCardRec& card) {
    const std::wstring header =
        Header(card,
               {{L"id", L"lumolan_header"},
                {L"style", L"font-weight:bold; color:rgb(7, 97, 59); padding-top:4px; padding-bottom:4px; "}},
               L"middle");
    const std::wstring coverage =
        Element(L"div", {{L"style", L"color:rgb(0, 0, 0); font-weight:normal; "}},
                Element(L"a", {{L"id", L"lumolan_showmap"}, {L"href", L"lumolan_showmap"}, {L"style", kLinkStyle}},
                        L"Зона покрытия сети"));
    return Element(L"div", {{L"style", kCellStyle}},
                   header + CommentsBlock(card, Rule()) + coverage + MakeBranches(cityName, table, card) +
                       DateBlock(card.IssueDate));
}

std::wstring THTMLMaker::MakeDirPrintContent(std::wstring_view cityName, const TAddrTableRec& table,
                                             const TCardRec& card) {
    const std::wstring header =
        Header(card,
               {{L"style", L"font-weight:bold; color:rgb(7, 97, 59); padding-top:4px; padding-bottom:4px;"},
                {L"id", L"lumolan_header"}},
               L"left");
    return Element(L"div", {{L"style", kCellStyle}},
                   header + CommentsBlock(card, {}) + MakeBranches(cityName, table, card) + DateBlock(card.IssueDate));
}

std::wstring THTMLMaker::MakeClipboardText(const TAddrTableRec& table, const TCardRec& card) {
    std::wstring text = L"->> " + card.Title + L" <<-\r\n\r\n" + LineOf(card.Description) + LineOf(card.Comments);
    for (const TBranchRec& branch : card.Branches)
        text += OfficeText(table, branch);
    return text;
}

std::wstring THTMLMaker::MakeStartContent() {
    const std::wstring title =
        Element(L"div", {{L"style", L"font-weight:bold; color:rgb(80, 80, 255); margin-top:3px; "}},
                L"Справочник компьютерных сетей");
    const std::wstring purpose =
        Element(L"div", {{L"style", L"font-weight:400; color:rgb(0, 0, 0); padding-top:3px; "}},
                L"С помощью справочника Компьютерные сети вы можете: посмотреть список компьютерных сетей в вашем "
                L"городе, узнать подключено ли здание к компьютерной сети, увидеть зону покрытия той или иной сети на "
                L"карте, а также найти нужную вам сеть по заданным критериям.");
    const std::wstring hints =
        Element(L"li", {},
                L"Чтобы посмотреть список сетей в здании, выберите здание на карте и, в открывшейся информационной "
                L"карточке, выберите вкладку Компьютерные сети, либо нажмите на значок сети на карте.") +
        Element(L"li", {},
                L"Чтобы посмотреть зону покрытия той или иной сети на карте, нажмите «Зона покрытия сети» в карточке "
                L"справочника Компьютерные сети.") +
        Element(L"li", {},
                L"Для того, чтобы посмотреть список всех сетей города, нажмите на кнопку «Показать все сети» в "
                L"справочнике Компьютерные сети.");
    return Element(L"div", {{L"style", L"padding-left:3px; padding-top:3px; padding-right:3px; "}},
                   title + purpose + Element(L"ul", {{L"type", L"disc"}, {L"style", L"padding-left:10px; "}}, hints));
}

std::wstring THTMLMaker::MakeStartText() {
    return L"Справочник компьютерных сетей\r\n"
           L"С помощью справочника Компьютерные сети вы можете:\r\n"
           L"посмотреть список компьютерных сетей в вашем городе,\r\n"
           L"узнать подключено ли здание к компьютерной сети,\r\n"
           L"увидеть зону покрытия той или иной сети на карте,\r\n"
           L"а также найти нужную вам сеть по заданным критериям.";
}

std::wstring THTMLMaker::MakeOrgLink(const TCardRec& card) {
    return Element(L"a",
                   {{L"id", card.Reserved},
                    {L"href", card.Reserved},
                    {L"style", L"margin-left:5px; margin-top:5px; margin-bottom:5px; color:rgb(0, 104, 209);"}},
                   // The firm's card has a style of its own.
                   Tag(L"img", {{L"src", L"r_lumolan_netblue1"},
                                {L"align", L"middle"},
                                {L"style", L"margin-right:3px; vertical-align:middle"}}) +
                       L"Показать карточку сети");
}

} // namespace LumoLan
