#include "api/idl/CommandLine.h"
#include "plugins/lan/directory/TCardCtr.h"
#include "plugins/lan/directory/TDirWork.h"
#include "plugins/lan/html/THTMLMaker.h"
#include "plugins/lan/map/TMapWork.h"
#include "plugins/lan/search/TSearcher.h"

using namespace VeskCore;

// The searches of the directory, and what its cards do.

namespace LumoLan {
namespace {

/// Nothing when the search doesn't have it.
std::optional<Variant> FindCriterion(ICriteriaSet* criteria, std::wstring_view name) {
    Variant value;
    const HRESULT result = Tell(criteria, &ICriteriaSet::get_Criterion, name, value.Receive());
    return result == S_OK ? std::optional(value) : std::nullopt;
}

/// What the directory shows before any search.
class TStartCtr : public TJQDirectoryHTMLCellController {
public:
    TStartCtr() {
        Expandable = Printable = false;
        PropFlags = DirectoryViewCellControllerFlagNonCountable;
        OnGetContent = [](auto&, std::wstring& html) {
            // The cell would cut off the bullets.
            html = L"<style>ul { margin-left: 6px }</style>" + THTMLMaker::MakeStartContent();
        };
        OnGetClipboardHTML = [](auto&, std::wstring& html) { html = THTMLMaker::MakeStartContent(); };
        OnGetClipboardText = [](auto&, std::wstring& text) { text = THTMLMaker::MakeStartText(); };
    }

protected:
    ~TStartCtr() override = default;
};

class TSearchCursor : public TJQDirectorySearchCursor {
public:
    TSearchCursor() {
        OnNext = [this](auto&, ComPtr<IDirectoryViewCellController>& controller) {
            if (m_next < m_controllers.size())
                controller = m_controllers[m_next++];
        };
    }

    void Add(ComPtr<IDirectoryViewCellController> controller) { m_controllers.push_back(std::move(controller)); }

protected:
    ~TSearchCursor() override = default;

private:
    std::vector<ComPtr<IDirectoryViewCellController>> m_controllers;
    std::size_t m_next = 0;
};

/// Each identifier follows a "*".
std::vector<TCardRec*> FindListed(TLansFileRec& lans, std::wstring_view identifiers) {
    std::vector<TCardRec*> found;
    for (std::size_t star = identifiers.find(L'*'); star != identifiers.npos;) {
        const std::size_t start = star + 1;
        star = identifiers.find(L'*', start);
        for (TCardRec& card : lans.Cards)
            if (card.Reserved == identifiers.substr(start, star - start))
                found.push_back(&card);
    }
    return found;
}

} // namespace

ComPtr<IDirectorySearchCursor> TDirWork::DoSearch(ICriteriaSet* criteria) {
    m_map->Unselect();
    const auto cursor = Create<TSearchCursor>();
    if (FindCriterion(criteria, L"vesk_initial")) {
        cursor->Add(Create<TStartCtr>());
        return cursor;
    }

    const std::vector<TCardRec*> cards = FindCards(criteria);
    for (TCardRec* card : cards)
        cursor->Add(MakeController(*card));
    return cards.empty() ? nullptr : cursor;
}

std::vector<TCardRec*> TDirWork::FindCards(ICriteriaSet* criteria) {
    if (FindCriterion(criteria, L"lumolan_all")) {
        std::vector<TCardRec*> all;
        for (TCardRec& card : m_lans->Cards)
            all.push_back(&card);
        return all;
    }
    if (const auto identifiers = FindCriterion(criteria, L"lumolan_searchlist"))
        return FindListed(*m_lans, identifiers->AsText());

    TSearcher searcher(m_view.DataBase(), *m_lans);
    if (searcher.Search(criteria))
        m_view.Map().Invalidate(true);
    return searcher.Cards();
}

ComPtr<IDirectoryViewCellController> TDirWork::MakeController(TCardRec& card) {
    const auto controller = m_cards->Lend<TCardCtr>(card, m_lans->Addresses);
    controller->Images = m_images->RasterSet;
    controller->MapName = m_view.BaseName();
    controller->OnShowAddress = [this](const TNumberRec& house) { ShowBuilding(house); };
    controller->OnShowMap = [this](TCardRec& shown) { DoShowMap(shown); };
    controller->OnShow = [this](TCardRec& shown) { m_map->SelectOffice(shown); };
    controller->OnHide = [this](TCardRec& hidden) { DoHide(hidden); };
    controller->OnExpand = [this](TCardRec& expanded) { DoExpand(expanded); };
    controller->OnCollapse = [this](TCardRec& collapsed) { DoCollapse(collapsed); };
    return controller;
}

/// The command line knows no escapes.
void TDirWork::ShowBuilding(const TNumberRec& house) {
    const TStreetRec& street = *house.Owner;
    std::wstring command = L"!find:map_building";
    for (std::wstring part : {street.Owner->Name, street.Name, house.Name}) {
        std::erase(part, L'"');
        part.erase(0, part.find_first_not_of(L'!'));
        if (!part.empty())
            command += L" \"" + part + L"\"";
    }
    const auto line = Ask(m_view.Factory(), &IVeskObjectFactory::ParseCommandLine, command + L" !select:zoom");
    Variant buildings;
    m_view.ExecuteCommandLine(line.Get(), buildings);
}

void TDirWork::DoShowMap(TCardRec& card) {
    if (m_selectedCard && m_selectedCard != &card)
        m_map->SelectOffice(*m_selectedCard);
    Fire(m_onCard, card);
}

void TDirWork::DoExpand(TCardRec& card) {
    m_map->Unselect();
    if (m_selectedCard && m_selectedCard != &card)
        m_map->SelectOffice(*m_selectedCard);
    m_map->SelectOffice2(card);
    m_selectedCard = &card;
}

void TDirWork::DoCollapse(TCardRec& card) {
    m_map->SelectOffice(card);
    if (m_selectedCard == &card)
        m_selectedCard = nullptr;
}

/// Only networks that the directory lists are marked, so one that has left it isn't marked again.
void TDirWork::DoHide(TCardRec& card) {
    m_map->Unselect(card);
    m_map->UnselectOffice(card);
    if (m_selectedCard == &card)
        m_selectedCard = nullptr;
}

} // namespace LumoLan
