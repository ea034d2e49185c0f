#include "directory/org/cells/CellCtl.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableOrg.h"
#include "api/util/rasters/RasterSets.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/ViewMarks.h"
#include "core/log/Log.h"
#include "core/text/Utf8.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/org/OrgArticles.h"
#include "directory/org/OrgLinks.h"
#include "directory/org/cards/CardExport.h"
#include "directory/org/cards/CardFilling.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "directory/org/cards/OrgImages.h"
#include "directory/org/cells/BranchControls.h"
#include "directory/org/cells/OrgSearch.h"
#include "directory/org/themes/StartThemeHtml.h"
#include "directory/own/CellCustomizers.h"
#include "stat/counting/RecordAdders.h"

using namespace VeskCore;
using CellCtl = DirectoryOrg::CellCtl;

namespace {

constexpr std::size_t kBranchesAtFirst = 10;
constexpr CellAdditionalContentType kScreen = CellAdditionalContentTypeViewHTML;

/// An article that cannot be read must not cost the card that opens with it.
void OpenArticle(DirectoryOrg& directory, std::uint32_t org) try {
    ShowOrgAdArticle(directory.GetCity(), *directory.GetContext().GetHelp(), org);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"DirectoryOrg") << "can't open the article of " << org << ": " << error.what();
}

} // namespace

/// What a card needs once somebody looks at it.
struct CellCtl::Presence {
    explicit Presence(CellCtl& cell)
        : controls([&cell] { cell.Update(); }),
          plugins(
              cell.GetDirectory(), [&cell] { return cell.GetRow().As<IDataRow>(); }, [&cell] { cell.Update(); }) {}

    /// Null while the card is in no grid.
    ComPtr<IDirectoryViewCell> viewCell;
    BranchControls controls;
    CellCustomizers plugins;
};

CellCtl::CellCtl(std::shared_ptr<OrgSearch> search, std::size_t position)
    : m_search(std::move(search)), m_position(position) {
    m_search->filters.AddCard(*this);
}

CellCtl::~CellCtl() {
    m_search->filters.RemoveCard(*this);
}

FoundOrg& CellCtl::GetFound() const {
    return *m_search->result->organisations[m_position];
}

DirectoryOrg& CellCtl::GetDirectory() const {
    return *m_search->directory.Get();
}

CellCtl::Presence& CellCtl::GetPresence() {
    if (!m_presence)
        m_presence = std::make_unique<Presence>(*this);
    return *m_presence;
}

ComPtr<CellCtl::OrgRow> CellCtl::GetRow() const {
    return GetDirectory().GetContext().GetCOMDatabase().GetOrgTable().GetOrgForRecord(GetFound().record);
}

void CellCtl::Update() {
    if (m_presence)
        UpdateViewCell(m_presence->viewCell);
}

HRESULT CellCtl::OnAttach(IDirectoryViewCell* cell) {
    return ApiCall([&] {
        GetPresence().viewCell = cell;
        m_presence->plugins.OnAttachToView();
    });
}

HRESULT CellCtl::OnDetach() {
    return ApiCall([&] {
        if (m_presence && std::exchange(m_presence->viewCell, nullptr))
            m_presence->plugins.OnDetachFromView();
    });
}

// Content

std::vector<CellCtl::OrgRow::Branch> CellCtl::GetShownBranches(OrgRow& org) const {
    std::vector<OrgRow::Branch> branches;
    if (m_showsAllBranches) {
        for (std::size_t position = 0; position < org.GetBranchCount(); ++position)
            branches.push_back(org.GetBranchAt(position));
        return branches;
    }

    const FoundOrg& found = GetFound();
    for (std::size_t i = 0; i < found.record.fils.size() && branches.size() < kBranchesAtFirst; ++i) {
        if (found.IsListed(i))
            branches.push_back(org.GetBranchByIndex(found.record.fils[i].fil));
    }
    return branches;
}

HRESULT CellCtl::MakeContent(BSTR* html) {
    return ApiResult(html, [&] {
        std::wstring content = WithCardStyles(GetDirectory(), MakeCardHtml());
        if (!std::exchange(m_wasShown, true))
            Count(ExtStat::OrgAction::Shown);
        return content;
    });
}

std::wstring CellCtl::MakeCardHtml() {
    const ComPtr<OrgRow> org = GetRow();
    CardOrgData card =
        MakeCardHead(GetDirectory().GetCity(), GetFound(), *org.Get(), GetDirectory().GetContext().IsFeedbackEnabled());
    card.AdditionalTitleContent = WideToUtf8(GetPresence().plugins.MakeTitleContent(kScreen));
    if (m_expanded)
        AddExpandedPart(card, *org.Get());
    return Render(card);
}

void CellCtl::AddExpandedPart(CardOrgData& card, OrgRow& org) {
    const Presence& presence = GetPresence();
    AddCardDetails(card, org);
    card.PluginsContent = WideToUtf8(presence.plugins.MakeContent(kScreen));

    for (const OrgRow::Branch& branch : GetShownBranches(org)) {
        const bool showWeek = presence.controls.ShowsWeek(branch->GetIndex());
        card.FilialItems.push_back(MakeFilialCard(GetDirectory(), *branch.Get(), showWeek));
    }
    if (card.FilialItems.size() < org.GetBranchCount())
        card.MoreFilials = std::to_string(org.GetBranchCount());
}

std::wstring CellCtl::Render(CardOrgData& card) const {
    OrgCardHtmlGenerator& generator = GetDirectory().GetCardGenerator();
    if (m_search->theme)
        return m_search->theme->MakeOrgCard(card, !m_expanded);
    if (m_expanded)
        return generator.Generate(card, OrgTemplates::kExpanded, OrgTemplates::kFilial);

    const bool bannerOnly = m_search->result->isStartPage && !card.Banner.empty();
    return generator.Generate(card, bannerOnly ? OrgTemplates::kFirstScreen : OrgTemplates::kCollapsed, {});
}

HRESULT CellCtl::get_Images(IRasterSet** images) {
    return ApiResult(images, [&] { return MakeImages(kScreen); });
}

ComPtr<IRasterSet> CellCtl::MakeImages(Content content) {
    const std::vector maps = {
        MakeBannerImageMap(GetDirectory().GetCity(), GetFound().record.banner),
        m_search->theme ? m_search->theme->MakeImageMap() : nullptr,
        VeskUtil::ReadImageMap(GetDirectory().GetImages()),
    };
    const auto own = VeskUtil::CreateRasterSetRO(std::make_shared<VeskUtil::JoinedImageMap>(maps));
    return GetPresence().plugins.JoinImages(content, own);
}

std::wstring CellCtl::MakeExport(Content content) {
    const ComPtr<OrgRow> org = GetRow();
    const CellCustomizers& plugins = GetPresence().plugins;
    const CardExport card{content, *org.Get(), GetShownBranches(*org.Get()), plugins.MakeTitleContent(content),
                          plugins.MakeContent(content)};
    return card.Write();
}

HRESULT CellCtl::MakeClipboardContentText(BSTR* text) {
    return ApiResult(text, [&] { return MakeExport(CellAdditionalContentTypeClipboardRawText); });
}

HRESULT CellCtl::MakeClipboardContentHTML(BSTR* html) {
    return ApiResult(html, [&] { return MakeExport(CellAdditionalContentTypeClipboardHTML); });
}

HRESULT CellCtl::get_CanPrint(VARIANT_BOOL* can) {
    return get_CanCollapse(can);
}

HRESULT CellCtl::MakePrintContent(BSTR* html) {
    return ApiResult(html,
                     [&] { return WithCardStyles(GetDirectory(), MakeExport(CellAdditionalContentTypePrintHTML)); });
}

HRESULT CellCtl::get_PrintImages(IRasterSet** images) {
    return ApiResult(images, [&] { return MakeImages(CellAdditionalContentTypePrintHTML); });
}

// The pointer

HRESULT CellCtl::OnLink(BSTR link) {
    return ApiCall([&] {
        // The link may start a search that drops this cell.
        const ComPtr<CellCtl> self(this);
        const std::wstring_view text = RequireText(link);
        const bool done = HandleOwnLink(text) || GetDirectory().HandleLink(text) || GetPresence().plugins.OnLink(link);
        return done ? S_OK : S_FALSE;
    });
}

bool CellCtl::HandleOwnLink(std::wstring_view link) {
    if (link == OrgLink::kToggleExpand) {
        SetExpanded(!m_expanded);
        return true;
    }
    if (link == OrgLink::kAllBranches) {
        m_showsAllBranches = true;
        Update();
        return true;
    }
    return GetPresence().controls.HandleLink(GetDirectory().GetContext().GetTimedDelayActionContainer(), link);
}

HRESULT CellCtl::OnClick(BSTR elementId) {
    return ApiCall([&] {
        const ComPtr<CellCtl> self(this);
        return GetPresence().plugins.OnClick(elementId) ? S_OK : S_FALSE;
    });
}

HRESULT CellCtl::OnSetCursor(BSTR elementId, VARIANT_BOOL* done) {
    return ApiResult(done, [&] { return GetPresence().plugins.OnSetCursor(elementId); });
}

HRESULT CellCtl::HitTest(BSTR elementId, IHitTestFill* tip, VARIANT_BOOL* done) {
    return ApiResult(done, [&] { return GetPresence().plugins.HitTest(elementId, tip); });
}

HRESULT CellCtl::FillContextMenu(BSTR elementId, IMenu* menu) {
    return ApiCall([&] { GetPresence().plugins.FillContextMenu(elementId, menu); });
}

// Opening and closing

HRESULT CellCtl::get_CanExpand(VARIANT_BOOL* can) {
    return ApiResult(can, [&] { return !m_expanded; });
}

HRESULT CellCtl::get_CanCollapse(VARIANT_BOOL* can) {
    return ApiResult(can, [&] { return m_expanded; });
}

HRESULT CellCtl::Expand() {
    return ApiCall([&] { SetExpanded(true); });
}

HRESULT CellCtl::Collapse() {
    return ApiCall([&] { SetExpanded(false); });
}

void CellCtl::SetExpanded(bool expanded) {
    if (expanded == m_expanded)
        return;
    m_expanded = expanded;
    m_showsAllBranches = false;
    Update();

    OrgSearchResult& result = *m_search->result;
    std::erase(result.openCards, &GetFound());
    if (expanded)
        result.openCards.push_back(&GetFound());
    GetDirectory().OnOpenCardsChanged(result);

    if (expanded)
        OnOpened();
}

void CellCtl::OnOpened() {
    if (m_presence)
        EnsureViewCellVisible(m_presence->viewCell);
    if (ViewMarks(GetDirectory().GetContext()).IsStatOpenCounterAllowed())
        Count(ExtStat::OrgAction::Opened);
    if (ViewMarks(GetDirectory().GetContext()).IsAdArticleAutoOpen())
        OpenArticle(GetDirectory(), GetFound().record.org);
}

void CellCtl::Count(ExtStat::OrgAction action) const {
    const std::uint32_t rubric = m_search->result->rubric;
    ExtStat::AddOrgViewRecord(GetDirectory().GetContext(), action, GetFound().record.org,
                              rubric != 0 ? std::optional(rubric) : std::nullopt, m_search->hasFurtherCriteria);
}

// The list

HRESULT CellCtl::get_Flags(LONG* flags) {
    return ApiResult(flags, [] { return 0; });
}

HRESULT CellCtl::put_Flags(LONG) {
    return E_NOTIMPL;
}

bool CellCtl::IsFilteredOut() {
    return !GetFound().visible;
}

void CellCtl::Reevaluate() {
    GetFound().visible = m_search->filters.CheckCard(GetFound());
    m_showsAllBranches = false;
    if (m_expanded)
        Update();
}
