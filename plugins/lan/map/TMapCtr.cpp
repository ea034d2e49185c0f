#include "plugins/lan/map/TMapCtr.h"

#include "plugins/lan/directory/TCardCtr.h"
#include "plugins/lan/html/Contacts.h"
#include "plugins/lan/html/Elements.h"
#include "plugins/lan/html/THTMLMaker.h"
#include "plugins/lan/html/TShellExec.h"
#include "plugins/lan/search/NetworkSearch.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

/// What stands after the link's name; nothing for other links.
std::optional<std::wstring_view> TargetOf(std::wstring_view link, std::wstring_view name) {
    return link.starts_with(name) ? std::optional(link.substr(name.size())) : std::nullopt;
}

void SetOpen(ICalloutTab* tab, const std::wstring& element, bool isOpen) {
    Tell(tab, &ICalloutTab::put_StyleAttribute, element, L"display", isOpen ? L"block" : L"none");
    Tell(tab, &ICalloutTab::put_Attribute, element + L"_img", L"src", isOpen ? L"r_lumolan_minus" : L"r_lumolan_plus");
}

void FoldOrUnfold(ICalloutTab* tab, const std::wstring& element) {
    SetOpen(tab, element, Ask(tab, &ICalloutTab::get_StyleAttribute, element, L"display") != L"block");
    // The callout lays itself out anew.
    Tell(Ask(tab, &ICalloutTab::get_Callout), &ICallout::putref_ActiveTab, tab);
}

bool IsActive(const ComPtr<ICalloutTab>& tab) {
    const auto active = Ask(Ask(tab, &ICalloutTab::get_Callout), &ICallout::get_ActiveTab);
    return active.As<IUnknown>() == tab.As<IUnknown>();
}

/// Whether the directory lists the network now.
bool IsListed(const TCardRec& card) {
    return card.Link && card.Link->Visible();
}

} // namespace

TMapCtr::TMapCtr(TJQBaseView& view, TLansFileRec& lans, ComPtr<IRasterSet> images,
                 std::function<void(TCardRec&)> selCard)
    : m_view(view), m_lans(lans), m_images(std::move(images)), m_selCard(std::move(selCard)) {
    OnFeatureCheck = [this](auto&, IFeature* feature, bool& hasTab) {
        const auto row = QueryAs<IDataRow>(feature);
        hasTab = row && Ask(row, &IDataRow::get_Type) == L"vesk_map_building" &&
                 !FindRelated(Ask(row, &IDataRow::get_Index)).cards.empty();
    };
    OnGetTabCaption = [](auto&, std::wstring& caption) { caption = L"Компьютерные сети"; };
    OnTabFill = [this](auto&, IFeature* feature, ICalloutTab* tab) {
        FillTab(Ask(QueryAs<IDataRow>(feature), &IDataRow::get_Index), tab);
    };
    OnTabAction = [this](auto&, ICalloutTab* tab, const std::wstring& link) { FollowLink(tab, link); };
}

void TMapCtr::Terminate() {
    m_timer.Stop();
    TJQMapInfoController::Terminate();
}

TMapCtr::Related TMapCtr::FindRelated(DWORD building) const {
    // Networks have many connections, but a building has few addresses.
    std::vector<DWORD> addresses;
    for (const TNumberRec* number : m_lans.Addresses.Addresses)
        if (number->FeaId == building)
            addresses.push_back(number->Idx);
    const auto isHere = [&](const TAddressRec& address) {
        return std::ranges::find(addresses, address.TableIndex) != addresses.end();
    };

    Related related;
    for (const TCardRec& card : m_lans.Cards) {
        const bool hasOffice = std::ranges::any_of(card.Branches, isHere, &TBranchRec::Address);
        const bool isConnected = std::ranges::any_of(card.Connections, isHere);
        if (hasOffice)
            related.offices.push_back(&card);
        if (isConnected)
            related.connections.push_back(&card);
        if (hasOffice || isConnected)
            related.cards.push_back(&card);
    }
    return related;
}

TCardRec* TMapCtr::FindCard(std::wstring_view id) const {
    const auto card = std::ranges::find(m_lans.Cards, id, &TCardRec::Reserved);
    return card == m_lans.Cards.end() ? nullptr : &*card;
}

const TBranchRec* TMapCtr::FindLinked(std::wstring_view office) const {
    const std::size_t star = office.find(L'*');
    const TCardRec* const card = star == office.npos ? nullptr : FindCard(office.substr(0, star));
    return card ? FindOffice(*card, office.substr(star + 1)) : nullptr;
}

void TMapCtr::FillTab(DWORD building, ICalloutTab* tab) {
    const Related related = FindRelated(building);
    const wchar_t* const icon = related.offices.empty() ? L"r_lumolan_netblue1" : L"r_lumolan_netrot2";
    Tell(tab, &ICalloutTab::putref_TitleIcon, Ask(m_images, &IRasterSet::get_Raster, icon));
    Tell(tab, &ICalloutTab::putref_Images, m_images);
    Tell(tab, &ICalloutTab::put_Text, std::wstring(kPictureStyle) + MakeTab(building, related));
    if (!related.offices.empty())
        m_timer.Start([this, shown = ComPtr(tab), &card = *related.offices.front()] { ShowInDirectory(shown, card); });
}

std::wstring TMapCtr::MakeTab(DWORD building, const Related& related) const {
    const THTMLMaker::Tab tab{m_lans.Addresses, related.cards, IsListed};
    if (related.offices.empty())
        return THTMLMaker::MakeHouseInfo(tab, {related.connections});

    const bool isServed = !related.connections.empty();
    const std::wstring offices = THTMLMaker::MakeOfficeInfo(
        tab, {.cards = related.offices, .openFirst = true, .starting = true, .ending = !isServed}, building);
    return isServed ? offices + THTMLMaker::MakeHouseInfo(tab, {.cards = related.connections, .starting = false})
                    : offices;
}

/// The entry of the first office is open, as is its card. When the callout has opened on another tab, neither is.
void TMapCtr::ShowInDirectory(const ComPtr<ICalloutTab>& tab, const TCardRec& card) const {
    if (!IsActive(tab))
        SetOpen(tab.Get(), L"@" + card.Reserved, false);
    else if (IsListed(card) && !card.Link->Expanded())
        card.Link->Expand();
}

void TMapCtr::FollowLink(ICalloutTab* tab, const std::wstring& link) const {
    const std::wstring_view element = link.starts_with(L'@') ? std::wstring_view(link).substr(1) : link;
    if (const auto mail = TargetOf(link, L"lumolan_emailto")) {
        if (const TBranchRec* office = FindLinked(*mail))
            TShellExec::CallEMail(*office);
    } else if (const auto site = TargetOf(link, L"lumolan_website")) {
        if (const TBranchRec* office = FindLinked(*site))
            TShellExec::CallWebsite(*office);
    } else if (TargetOf(link, L"lumolan_showall")) {
        ListCards(tab, link);
    } else if (const auto id = TargetOf(link, L"lumolan_showmap")) {
        if (TCardRec* card = FindCard(*id))
            ShowCard(*card);
    } else if (element == L"lumolan_showrest" || FindCard(element)) {
        FoldOrUnfold(tab, link);
    }
}

/// The link names them, as a search for cards does.
void TMapCtr::ListCards(ICalloutTab* tab, const std::wstring& link) const {
    const std::wstring building = Ask(Ask(tab, &ICalloutTab::get_Callout), &ICallout::get_Title);
    ListNetworks(m_view, {.value = link,
                          .caption = L"Поиск карточек в здании " + building,
                          .subject = L"Показать карточки компьютерных сетей в здании",
                          .description = L"\"" + building + L"\""});
}

void TMapCtr::ShowCard(TCardRec& card) const {
    ListNetworks(m_view, {.value = L"*" + card.Reserved,
                          .caption = L"Поиск карточки сети " + card.Title,
                          .subject = L"Показать карточку компьютерной сети",
                          .description = L"\"" + card.Title + L"\""});
    m_selCard(card);
}

} // namespace LumoLan
