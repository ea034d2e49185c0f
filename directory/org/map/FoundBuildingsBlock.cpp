#include "directory/org/map/FoundBuildingsBlock.h"

#include "api/map/MapCOMObject.h"
#include "api/map/layers/MapInfoLayerCOMObject.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "directory/org/map/MapInfoResources.h"
#include "map/ui/MapView.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/ui/marks/VeskMapInfoLayer.h"
#include "map/view/IPanelledView.h"
#include "strings/MapMarkText.h"

using namespace MapInfoResources;
using namespace VeskCore;
using MapInfoLayerDetails::RasterList;

namespace {

constexpr const wchar_t* kTag = L"Vesk.MapInfoLayer.DirOrg";
constexpr const wchar_t* kPlacementCode = L"1000PluginLayer:0000";

std::shared_ptr<const RasterList> LoadPins(int firstPicture) {
    RasterList pins;
    for (int size = 0; size < kPinSizes; ++size)
        pins.push_back(VeskUtil::ReadRaster(GetDefaultRasterLoader().CreateRaster(firstPicture + size)));
    return std::make_shared<const RasterList>(std::move(pins));
}

} // namespace

FoundBuildingsBlock::FoundBuildingsBlock(ComPtr<IMapInfoController> controller)
    : m_controller(std::move(controller)), m_pins{LoadPins(kPicturePlainPins), LoadPins(kPictureAdvertiserPins),
                                                  LoadPins(kPictureOpenedPins), LoadPins(kPictureLastOpenedPins)} {
    Set(kTag, MapMarkText::kFoundOrganisations, {}, GetDefaultRasterLoader().CreateRaster(kPictureFound));
}

void FoundBuildingsBlock::Register(MapView& map) {
    ILayerCollection* const layers = &map.GetMapCOMObject();
    const auto buildings = Ask(layers, &ILayerCollection::FindLayer, ProjectLayerTag(MapView::m_cstrLayNameHouse));
    if (!buildings)
        return;

    m_layer = Ask(layers, &ILayerCollection::get_MapInfoLayer, buildings.As<IVeskLayer>());
    Tell(m_layer, &IMapInfoLayer::Register, this);
}

void FoundBuildingsBlock::Unregister() {
    if (const auto layer = std::exchange(m_layer, nullptr))
        layer->Unregister(this);
    m_filler = nullptr;
}

VeskMapInfoLayer* FoundBuildingsBlock::FindLayer() const {
    const auto object = m_layer.As<Private::IMapInfoLayerInternal>();
    return object && m_filler ? object->GetMapInfoLayer() : nullptr;
}

MapView* FoundBuildingsBlock::FindMap() const {
    const VeskMapInfoLayer* layer = FindLayer();
    return layer ? &layer->GetMap() : nullptr;
}

std::optional<jqMap::tagGeoPoint> FoundBuildingsBlock::FindPoint(std::uint32_t building) const {
    return m_filler->FindPoint(building);
}

bool FoundBuildingsBlock::IsMarkSeen(std::uint32_t building) const {
    const VeskMapInfoLayer& layer = *FindLayer();
    const auto point = FindPoint(building);
    if (!point || !jqMap::Inflated(layer.GetMap().GetVisibleExtent(), jqMap::kMaxRaise).ContainsPoint(*point))
        return false;
    const RasterList& pins = *m_pins[static_cast<int>(Look::Plain)];
    return dynamic_cast<jqMap::IPanelledView&>(layer.GetMap().GetView())
        .IsClear(layer.FindPlaceOf(pins, building, *point));
}

void FoundBuildingsBlock::Mark(std::uint32_t building, Look look) {
    const int priority = static_cast<int>(look);
    if (const auto point = FindPoint(building))
        m_filler->AddAtPointWithIcon(building, *point, priority, m_pins[priority]);
}

void FoundBuildingsBlock::RemoveAll() {
    Tell(m_filler, &IMapInfoLayerFiller::RemoveAll);
}

HRESULT FoundBuildingsBlock::SetFiller(IMapInfoLayerFiller* filler) {
    m_filler = QueryAs<Private::IMapInfoLayerFillerInternal>(filler);
    return m_filler ? S_OK : E_INVALIDARG;
}

HRESULT FoundBuildingsBlock::get_MapInfoController(IMapInfoController** controller) {
    return ApiResult(controller, [&] { return m_controller; });
}

HRESULT FoundBuildingsBlock::get_VisibleState(VARIANT_BOOL* visible) {
    return ApiResult(visible, [&] { return m_visible; });
}

HRESULT FoundBuildingsBlock::put_VisibleState(VARIANT_BOOL visible) {
    m_visible = visible != VARIANT_FALSE;
    return S_OK;
}

HRESULT FoundBuildingsBlock::get_PlacementCode(BSTR* code) {
    return ApiResult(code, [] { return std::wstring(kPlacementCode); });
}
