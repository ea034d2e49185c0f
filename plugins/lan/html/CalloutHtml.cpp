#include "plugins/lan/html/Contacts.h"
#include "plugins/lan/html/Elements.h"
#include "plugins/lan/html/THTMLMaker.h"
#include "plugins/shared/text/Escaping.h"

#include <optional>

namespace LumoLan {
namespace {

using THTMLMaker::Tab;
using THTMLMaker::TabPart;

/// What the two parts of a tab call things.
struct Wording {
    /// Before the names of elements, so that a network can stand in both parts.
    std::wstring_view prefix;
    std::wstring_view found;
    std::wstring_view others;
    std::wstring_view all;
};

constexpr Wording kHouses{L"", L"Найденные сети (", L"Остальные сети (", L"Компьютерные сети ("};
constexpr Wording kOffices{L"@", L"Найденные офисы сетей (", L"Остальные офисы сетей (", L"Офисы компьютерных сетей ("};

std::wstring_view FoldPicture(bool isOpen) {
    return isOpen ? L"r_lumolan_minus" : L"r_lumolan_plus";
}

/// Only the offices in that building, when there is one.
std::wstring MakeInfoBranches(const TAddrTableRec& table, const TCardRec& card, std::optional<DWORD> building) {
    constexpr ContactStyles kStyles{L"color:rgb(0, 0, 0); ", L"color:rgb(7, 97, 59) "};
    std::wstring html;
    for (std::size_t i = 0; i < card.Branches.size(); ++i) {
        const TNumberRec* number = table.Find(card.Branches[i].Address);
        if (!building || (number && number->FeaId == *building))
            html += ContactsOf(card.Branches[i], card.Reserved + L"*" + std::to_wstring(i), kStyles);
    }
    return html;
}

std::wstring EntryTitle(const TCardRec& card, const std::wstring& id, bool isOpen) {
    const std::wstring fold = Element(L"a", {{L"href", id}},
                                      Tag(L"img", {{L"id", id + L"_img"},
                                                   {L"align", L"center"},
                                                   {L"src", FoldPicture(isOpen)},
                                                   {L"style", L"margin-left:16px; "}}));
    const std::wstring title = Element(
        L"a", {{L"href", id}, {L"style", L"text-decoration:none; color:rgb(37, 127, 89); "}},
        Tag(L"img",
            {{L"align", L"middle"}, {L"style", L"margin-left:3px; margin-right:3px; "}, {L"src", card.Reserved}}) +
            EscapeMarkup(card.Title));
    return Element(L"table", {{L"border", L"0"}, {L"cellspacing", L"0"}, {L"cellpadding", L"0"}},
                   Element(L"tr", {{L"height", L"16px"}},
                           Element(L"td", {{L"width", L"24px"}}, fold) + Element(L"td", {}, title)));
}

std::wstring Entry(const TCardRec& card, const std::wstring& id, bool isOpen, std::wstring_view offices) {
    const std::wstring coverage = Element(L"a",
                                          {{L"vesk_purpose", L"display-only"},
                                           {L"style", L"color:#0066CC;"},
                                           {L"href", L"lumolan_showmap" + card.Reserved}},
                                          L"Зона покрытия сети");
    return EntryTitle(card, id, isOpen) +
           Element(
               L"div", {{L"id", id}, {L"style", isOpen ? L"display:block; " : L"display:none; "}},
               Element(L"div", {{L"style", L"padding-top:0px; padding-left:45px; "}},
                       coverage + Element(L"div", {{L"style", L"padding-top:5px; padding-bottom:5px; "}}, offices)));
}

std::wstring Heading(std::wstring_view start, std::wstring_view text, std::size_t count) {
    return Element(L"div", {{L"style", L"color:rgb(153,156,153); padding-bottom:3px; "}},
                   std::wstring(start).append(text) + std::to_wstring(count) + L")<br>");
}

/// The networks that are not among the directory's results; they can be folded together.
std::wstring OtherEntries(const Wording& wording, bool areOpen, bool hasRule, std::size_t count,
                          std::wstring_view entries) {
    const std::wstring id = std::wstring(wording.prefix) + L"lumolan_showrest";
    const std::wstring fold = Element(L"a", {{L"href", id}},
                                      Tag(L"img", {{L"id", id + L"_img"},
                                                   {L"align", L"middle"},
                                                   {L"src", FoldPicture(areOpen)},
                                                   {L"style", L"margin-right:5px;"}}));
    return Heading(hasRule ? Rule() + fold : fold, areOpen ? wording.all : wording.others, count) +
           Element(L"div", {{L"id", id}, {L"style", areOpen ? L"display:block;" : L"display:none;"}}, entries);
}

std::wstring Entries(const Tab& tab, const TabPart& part, const Wording& wording, std::optional<DWORD> building) {
    std::wstring found, others;
    std::size_t foundCount = 0;
    for (std::size_t i = 0; i < part.cards.size(); ++i) {
        const TCardRec& card = *part.cards[i];
        const bool isFound = tab.isFound(card);
        foundCount += isFound;
        (isFound ? found : others) += Entry(card, std::wstring(wording.prefix) + card.Reserved,
                                            part.openFirst && i == 0, MakeInfoBranches(tab.table, card, building));
    }

    const bool hasRule = !building && !part.starting;
    if (foundCount > 0)
        found.insert(0, Heading(hasRule ? Rule() : L"", wording.found, foundCount));
    if (foundCount < part.cards.size())
        found +=
            OtherEntries(wording, foundCount == 0, foundCount > 0 || hasRule, part.cards.size() - foundCount, others);
    return found;
}

std::wstring Start() {
    return Tag(L"table", {{L"width", L"100%"}, {L"height", L"100%"}}) + L"<tr><td>" +
           Tag(L"div", {{L"style", L"width:100%; height:100%; overflow:auto; margin-left:3px; "}});
}

std::wstring ShowAllLink(const Tab& tab) {
    std::wstring target = L"lumolan_showall";
    for (const TCardRec* card : tab.cards)
        target += L"*" + card->Reserved;
    return Element(L"a", {{L"style", L"color:#0066CC; "}, {L"href", target}},
                   L"Показать все сети здания в справочнике (" + std::to_wstring(tab.cards.size()) + L")");
}

std::wstring End(const Tab& tab, const TabPart& part, bool ofOffices) {
    const std::wstring ruleBefore = ofOffices ? L"" : Rule(), ruleInside = ofOffices ? Rule() : L"";
    const std::wstring link = Element(L"div", {{L"style", L"padding-right:71px; "}}, ruleInside + ShowAllLink(tab));
    const std::wstring row = Element(L"tr", {{L"vesk_purpose", L"display-only"}, {L"height", L"20px"}},
                                     Element(L"td", {}, ruleBefore + link));
    return L"</div></td></tr>" + (part.cards.empty() ? L"" : row) + L"</table>";
}

} // namespace

std::wstring THTMLMaker::MakeHouseInfo(const Tab& tab, const TabPart& part) {
    return (part.starting ? Start() : L"") + Entries(tab, part, kHouses, std::nullopt) +
           (part.ending ? End(tab, part, false) : L"");
}

std::wstring THTMLMaker::MakeOfficeInfo(const Tab& tab, const TabPart& part, DWORD building) {
    return (part.starting ? Start() : Element(L"div", {{L"style", L"padding-top:2px; "}}, {})) +
           Entries(tab, part, kOffices, building) + (part.ending ? End(tab, part, true) : L"");
}

} // namespace LumoLan
