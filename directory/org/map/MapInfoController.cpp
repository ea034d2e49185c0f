#include "directory/org/map/MapInfoController.h"

#include "api/idl/Callouts.h"
#include "api/idl/Contexts.h"
#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/util/rasters/RasterSets.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "data/tables/organisations/tbl_org.h"
#include "directory/DirectorySearches.h"
#include "directory/org/map/MapInfoResources.h"
#include "directory/org/map/OrganisationsTab.h"
#include "directory/org/map/TabInfoFilters.h"
#include "map/ui/marks/VeskMapInfoLayer.h"
#include "strings/EngineText.h"
#include "strings/MapMarkText.h"
#include "strings/SearchFieldText.h"
#include "ui/html/ImageMap.h"

using namespace MapInfoResources;
using namespace VeskCore;

namespace {

constexpr const wchar_t* kTag = L"Vesk.MapInfo.DirOrg";

ComPtr<IRasterSet> LoadImages() {
    const std::pair<const wchar_t*, int> pictures[] = {{kIconFound, kPictureFound},
                                                       {kIconFoundAdvertiser, kPictureFoundAdvertiser},
                                                       {kIconDiscount, kPictureDiscount}};
    const ComPtr<IRasterSetEdit> images = VeskUtil::CreateRasterSet();
    for (const auto& [name, picture] : pictures) {
        const std::wstring paperName = std::wstring(kPaperPicture) + name;
        Tell(images, &IRasterSetEdit::Add, name, GetDefaultRasterLoader().CreateRaster(picture));
        Tell(images, &IRasterSetEdit::Add, paperName, GetDefaultRasterLoader().CreateRaster(picture, L"PAPER"));
    }
    Tell(images, &IRasterSetEdit::LockEditItf);
    return images.As<IRasterSet>();
}

/// 0 for any other feature.
std::uint32_t BuildingOf(IFeature* feature) {
    const auto row = QueryAs<IDataRow>(feature);
    return row && Ask(row, &IDataRow::get_Type) == RowType::kMapBuilding ? Ask(row, &IDataRow::get_Index) : 0;
}

/// Of the block whose mark was clicked, if that has this controller and a filter.
ComPtr<IMapInfoDirOrgFilter> FindSelectedBlockFilter(BaseViewThreadContext& view, IMapInfoController* controller) try {
    const Variant value = Ask(view.GetActionContainer().GetContext(), &IContextBase::get_CustomInfo, kSelectedBlockKey);
    const auto block = QueryAs<IMapInfoLayerBlock>(value.vt == VT_UNKNOWN ? value.punkVal : nullptr);
    if (!block || Ask(block, &IMapInfoLayerBlock::get_MapInfoController).Get() != controller)
        return nullptr;
    return block.As<IMapInfoDirOrgFilter>();
} catch (const std::exception&) {
    return nullptr;
}

} // namespace

DirectoryOrg::MapInfoController::MapInfoController(BaseViewThreadContext& context, const CurrentState& state)
    : m_view(context), m_state(&state), m_images(LoadImages()) {
    Set(kTag, MapMarkText::kOrganisations);
}

DirectoryOrg::MapInfoController::TabContext DirectoryOrg::MapInfoController::GetTabContext() const {
    if (!m_state)
        throw Tesvil::exception("object is detached");
    return {m_view.Get().GetCOMDatabase(), *m_state, m_images};
}

HRESULT DirectoryOrg::MapInfoController::Check(IFeature* feature, VARIANT_BOOL* accepted) {
    if (!feature)
        return E_INVALIDARG;
    return ApiResult(accepted, [&] {
        const VeskData::table_set& tables = GetTabContext().database.GetCity().GetDataFile().get_tables();
        const std::uint32_t building = BuildingOf(feature);
        return building != 0 && FirstInIndex<VeskData::idx_map_to_org>(tables, building) != 0;
    });
}

HRESULT DirectoryOrg::MapInfoController::Fill(IFeature* feature, ICalloutTab* tab) {
    return ApiCall([&] {
        RequireArgument(feature && tab);
        const auto filter = MakeTabFilter(BuildingOf(feature));
        if (filter->GetPassed().empty() && filter->GetOthers().empty())
            RefuseCall(E_FAIL);

        Tell(tab, &ICalloutTab::putref_Images, filter->GetTabImages());
        Tell(tab, &ICalloutTab::put_Text, MakeOrganisationsTabHtml(m_view.Get().GetCity(), *filter));
    });
}

std::shared_ptr<const DirectoryOrg::MapInfoController::TabInfoFilterBase>
DirectoryOrg::MapInfoController::MakeTabFilter(std::uint32_t building) {
    const TabContext context = GetTabContext();
    if (const auto blockFilter = FindSelectedBlockFilter(m_view.Get(), this))
        return MakeTabInfoFilterByLayerBlock(context, building, blockFilter);
    return MakeTabInfoFilterUsual(context, building);
}

HRESULT DirectoryOrg::MapInfoController::OnTabAction(ICalloutTab* tab, BSTR actionId) {
    return ApiCall([&] {
        RequireArgument(tab && actionId);
        const auto* organisations =
            GetTabContext().database.GetCity().GetDataFile().get_tables().get<VeskData::tbl_org>();
        const std::uint32_t organisation = ParseOrganisationLink(BstrView(actionId));
        if (!organisations || organisation == 0 || organisation > organisations->size())
            return;

        const std::wstring name = organisations->get_name(organisation);
        const std::wstring description = LoadStringResource(MapMarkText::kShowCard) +
                                         StringResourceWithName(EngineText::kOrganisationCriterion, XmlEscape(name));
        DirectorySearches(m_view.Get())
            .ShowOrgInDirectory(organisation, StringResourceWithName(SearchFieldText::kOrganisationCaption, name),
                                description);
    });
}
