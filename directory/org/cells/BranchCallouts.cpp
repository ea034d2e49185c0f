#include "directory/org/cells/BranchCallouts.h"

#include "api/idl/Database.h"
#include "api/idl/Geometry.h"
#include "api/idl/Rasters.h"
#include "api/map/MapCOMObject.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableOrg.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "directory/cells/DateWatch.h"
#include "directory/org/DirectoryOrg.h"
#include "directory/org/OrgLinks.h"
#include "directory/org/cards/CardFilling.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "directory/org/cells/BranchControls.h"
#include "directory/own/CellCustomizers.h"
#include "map/ui/MapView.h"

using namespace VeskCore;

namespace {

using OrgRow = IVeskCOMDataRowOrgInternal;

constexpr std::wstring_view kTagPrefix = L"Vesk.DirOrg.InfoCard:";
constexpr CellAdditionalContentType kPinned = CellAdditionalContentTypePinInfoCardHTML;

/// The page of one callout.
class BranchCard final : public ICalloutTabEventHandlerCallback, public std::enable_shared_from_this<BranchCard> {
public:
    BranchCard(DirectoryOrg& directory, ComPtr<OrgRow> org, OrgRow::Branch branch, ComPtr<ICalloutTab> tab)
        : m_directory(directory), m_org(std::move(org)), m_branch(std::move(branch)), m_tab(std::move(tab)),
          m_controls([this] { Update(); }),
          m_plugins(
              directory, [this] { return m_org.As<IDataRow>(); }, [this] { Update(); }) {}

    void Open() {
        // A callout keeps the size that it opened with, so it opens with room for the week.
        m_controls.ToggleWeek(m_branch->GetIndex());
        m_plugins.OnAttachToView();
        Tell(m_tab, &ICalloutTab::putref_Images, m_plugins.JoinImages(kPinned, m_directory.GetImages()));
        Tell(m_tab, &ICalloutTab::put_Text, MakeHtml());
    }

    void OnAction(ICalloutTab*, const std::wstring& link) override {
        const auto self = shared_from_this();
        if (!m_controls.HandleLink(m_directory.GetContext().GetTimedDelayActionContainer(), link) &&
            !m_directory.HandleLink(link))
            m_plugins.OnLink(Bstr(link).Get());
    }

    void OnLeftMouseButtonClick(ICalloutTab*, const std::wstring& blockId) override {
        const auto self = shared_from_this();
        m_plugins.OnClick(Bstr(blockId).Get());
    }

    void OnDestroyed(ICalloutTab*) override {
        m_tab = nullptr;
        m_plugins.OnDetachFromView();
    }

private:
    void Update() {
        if (m_tab)
            m_tab->put_Text(Bstr(MakeHtml()).Get());
    }

    std::wstring MakeHtml() {
        CardFilData card = MakeFilialCard(m_directory, *m_branch.Get(), m_controls.ShowsWeek(m_branch->GetIndex()));
        card.InfocardRef.clear();
        card.PluginText = m_plugins.MakeTitleContent(kPinned) + m_plugins.MakeContent(kPinned);

        std::wstring html = L"<div class=\"org-pinned\">";
        html += m_directory.GetCardGenerator().RenderFilialCard(card, OrgTemplates::kFilial);
        return WithCardStyles(m_directory, html + L"</div>");
    }

    DirectoryOrg& m_directory;
    ComPtr<OrgRow> m_org;
    OrgRow::Branch m_branch;
    /// Null once the callout has closed.
    ComPtr<ICalloutTab> m_tab;
    BranchControls m_controls;
    CellCustomizers m_plugins;
    DateWatch m_dateWatch{[this] { Update(); }};
};

ComPtr<ICallout> MakeCallout(const ComPtr<IMapGraphics>& graphics, const ComPtr<IMapPoint>& anchor,
                             const std::wstring& tag, const std::wstring& title) {
    const auto callout = Ask(graphics, &IMapGraphics::CreateCallout, anchor, VARIANT_FALSE, nullptr, nullptr);
    Tell(callout, &IGraphicBase::put_Tag, tag);
    Tell(callout, &ICallout::put_Title, title);
    Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeClose);
    Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeLock);
    return callout;
}

} // namespace

void BranchCallouts::Show(std::uint32_t branchRow) {
    BaseViewThreadContext& context = m_directory.GetContext();
    const std::uint32_t orgRow = context.GetCity().GetQueryCache().fil_org_query()->key_of(branchRow);
    const ComPtr<OrgRow> org = context.GetCOMDatabase().GetOrgTable().GetOrg(orgRow);
    const OrgRow::Branch branch = org->GetBranchByIndex(branchRow);
    const ComPtr<IFeature> building = branch->GetAddrFeature();
    if (!building)
        return;

    MapView& map = context.GetMapView();
    map.SelectObjects(MapView::m_cstrLayNameHouse, Ask(building.As<IDataRow>(), &IDataRow::get_Index), true);

    const auto graphics = QueryAs<IMapGraphics>(&map.GetMapCOMObject());
    const std::wstring tag = OrgLink::Make(kTagPrefix, branchRow);
    ComPtr<IGraphicBase> open;
    if (graphics->get_GraphicByTag(Bstr(tag).Get(), open.Receive()) == S_OK && open) {
        Tell(graphics, &IMapGraphics::BringToFront, open, VARIANT_TRUE);
        return;
    }

    const std::wstring name = HtmlUnescape(org->GetNameHtml());
    const auto callout = MakeCallout(graphics, Ask(building, &IFeature::get_CenterPoint), tag, name);
    const auto tab = Ask(callout, &ICallout::AddTab, name);
    const auto card = std::make_shared<BranchCard>(m_directory, org, branch, tab);
    card->Open();

    const auto handler = CreateCalloutTabEventHandler();
    handler->SetCallback(card);
    ThrowIfFailed(handler->Advise(tab.Get()));
    m_handlers.Add(handler);
    Tell(graphics, &IMapGraphics::AddGraphic, callout);
}
