#include "plugins/lan/api/JQMapWork.h"

#include "plugins/shared/api/HostValues.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

/// A rectangle whose corners are the converted ones, in whatever order.
template <class Rect, class Point>
Rect RectOfCorners(const Point& min, const Point& max) {
    return {min.X, min.Y, max.X, max.Y};
}

template <class Interface>
TMapPointRec Convert(const ComPtr<Interface>& transformation, HRESULT (Interface::*method)(IMapPoint*, IMapPoint**),
                     const TMapPointRec& point) {
    return MapPointFromIntf(Ask(transformation, method, MapPointToIntf(point)).Get());
}

} // namespace

DeviceType TJQMapDevice::Typ() const {
    return Ask(Device, &IMapDevice::get_Type);
}

HDC TJQMapDevice::DC() const {
    return Ask(Device, &IMapDevice::get_SafeDC);
}

TDevRectRec TJQMapDevice::Rect() const {
    return DevRectFromIntf(Ask(Device, &IMapDevice::get_DeviceRect).Get());
}

LONG TJQMapDevice::Scale() const {
    return Ask(Device, &IMapDevice::get_Scale);
}

TDevPointRec TJQMapDevice::MapToDevice(const TMapPointRec& point) const {
    return DevPointFromIntf(Ask(Device, &IMapDevice::MapToDevice, MapPointToIntf(point)).Get());
}

TMapPointRec TJQMapDevice::DeviceToMap(const TDevPointRec& point) const {
    return MapPointFromIntf(Ask(Device, &IMapDevice::DeviceToMap, DevPointToIntf(point)).Get());
}

LONG TJQMapDevice::MapToDeviceMeasure(double length) const {
    return Ask(Device, &IMapDevice::MapToDeviceMeasure, length);
}

double TJQMapDevice::DeviceToMapMeasure(LONG length) const {
    return Ask(Device, &IMapDevice::DeviceToMapMeasure, length);
}

TDevRectRec TJQMapDevice::MapRectToDevRect(const TMapRectRec& rect) const {
    return RectOfCorners<TDevRectRec>(MapToDevice(MapRectMin(rect)), MapToDevice(MapRectMax(rect)));
}

TMapRectRec TJQMapDevice::DevRectToMapRect(const TDevRectRec& rect) const {
    return RectOfCorners<TMapRectRec>(DeviceToMap(DevRectMin(rect)), DeviceToMap(DevRectMax(rect)));
}

ComPtr<ICallout> TJQMapGraphics::CreateCallout(const TMapPointRec& anchor, bool autoClose, const TDevPointRec& vector,
                                               const TDevPointRec& size) {
    return Ask(Graphics, &IMapGraphics::CreateCallout, MapPointToIntf(anchor), ToVariantBool(autoClose),
               DevPointToIntf(vector), DevPointToIntf(size).As<IDevSize>());
}

void TJQMapGraphics::AppendGraphic(IGraphicBase* graphic) {
    Tell(Graphics, &IMapGraphics::AddGraphic, graphic);
}

void TJQMapGraphics::RemoveGraphic(IGraphicBase* graphic) {
    Tell(Graphics, &IMapGraphics::RemoveGraphic, graphic);
}

void TJQMapGraphics::BringToFront(IGraphicBase* graphic, bool redraw) {
    Tell(Graphics, &IMapGraphics::BringToFront, graphic, ToVariantBool(redraw));
}

void TJQMapGraphics::SendToBack(IGraphicBase* graphic, bool redraw) {
    Tell(Graphics, &IMapGraphics::SendToBack, graphic, ToVariantBool(redraw));
}

LONG TJQMapGraphics::GraphicCount() const {
    return Ask(Graphics, &IMapGraphics::get_GraphicCount);
}

ComPtr<IGraphicBase> TJQMapGraphics::GetGraphicByIndex(LONG index) const {
    return Ask(Graphics, &IMapGraphics::get_GraphicByIndex, index);
}

ComPtr<IGraphicBase> TJQMapGraphics::GetGraphicByTag(std::wstring_view tag) const {
    return Ask(Graphics, &IMapGraphics::get_GraphicByTag, tag);
}

ComPtr<IGraphicBase> TJQMapGraphics::GetGraphicByPos(const TMapPointRec& position) const {
    return Ask(Graphics, &IMapGraphics::get_GraphicByPosition, MapPointToIntf(position));
}

TJQCoordinateTransformer::TJQCoordinateTransformer(const ComPtr<IUnknown>& transformation)
    : TransGeo(transformation.As<IMapCoordinateTransformationGeo>()),
      TransUtm(transformation.As<IMapCoordinateTransformationUTM>()) {}

std::wstring TJQCoordinateTransformer::Spheroid() const {
    return Ask(TransGeo, &IMapCoordinateTransformationGeo::get_Spheroid);
}

std::wstring TJQCoordinateTransformer::UTMZone() const {
    return Ask(TransUtm, &IMapCoordinateTransformationUTM::get_Zone);
}

TMapPointRec TJQCoordinateTransformer::LocalToGeo(const TMapPointRec& point) const {
    return Convert(TransGeo, &IMapCoordinateTransformationGeo::LocalToGeo, point);
}

TMapPointRec TJQCoordinateTransformer::GeoToLocal(const TMapPointRec& point) const {
    return Convert(TransGeo, &IMapCoordinateTransformationGeo::GeoToLocal, point);
}

TMapPointRec TJQCoordinateTransformer::LocalToUtm(const TMapPointRec& point) const {
    return Convert(TransUtm, &IMapCoordinateTransformationUTM::LocalToUTM, point);
}

TMapPointRec TJQCoordinateTransformer::UtmToLocal(const TMapPointRec& point) const {
    return Convert(TransUtm, &IMapCoordinateTransformationUTM::UTMToLocal, point);
}

TMapRectRec TJQCoordinateTransformer::LocalRectToGeo(const TMapRectRec& rect) const {
    return RectOfCorners<TMapRectRec>(LocalToGeo(MapRectMin(rect)), LocalToGeo(MapRectMax(rect)));
}

TMapRectRec TJQCoordinateTransformer::LocalRectToUtm(const TMapRectRec& rect) const {
    return RectOfCorners<TMapRectRec>(LocalToUtm(MapRectMin(rect)), LocalToUtm(MapRectMax(rect)));
}

void TJQMapTools::AppendTool(IToolBase* tool) {
    Tell(Tools, &IMapTools::AddTool, tool);
}

void TJQMapTools::RemoveTool(IToolBase* tool) {
    Tell(Tools, &IMapTools::RemoveTool, tool);
}

void TJQMapTools::RemoveTool(std::wstring_view tag) {
    if (const auto tool = FindTool(tag))
        RemoveTool(tool.Get());
}

ComPtr<IToolBase> TJQMapTools::FindTool(std::wstring_view tag) const {
    return Ask(Tools, &IMapTools::FindTool, tag);
}

ComPtr<IToolBase> TJQMapTools::CurrTool() const {
    return Ask(Tools, &IMapTools::get_CurrentTool);
}

void TJQMapTools::SetCurrTool(IToolBase* tool) {
    Tell(Tools, &IMapTools::putref_CurrentTool, tool);
}

void TJQMapTools::SetDefaultTool() {
    Tell(Tools, &IMapTools::SetDefaultTool);
}

void TJQLayerCollection::AppendLayer(ILayer* layer) {
    Tell(Layers, &ILayerCollection::AddLayer, layer);
}

void TJQLayerCollection::RemoveLayer(ILayer* layer) {
    Tell(Layers, &ILayerCollection::RemoveLayer, layer);
}

ComPtr<ILayer> TJQLayerCollection::FindLayer(std::wstring_view tag) const {
    return Ask(Layers, &ILayerCollection::FindLayer, tag);
}

ComPtr<IMapInfoLayer> TJQLayerCollection::GetMapInfoLayer(IVeskLayer* layer) const {
    return Ask(Layers, &ILayerCollection::get_MapInfoLayer, layer);
}

ComPtr<IMapInfoLayer> TJQLayerCollection::BuildingsInfoLayer() const {
    return ::BuildingsInfoLayer(Layers.Get());
}

void TJQMapInfoControllers::AppendController(IMapInfoController* controller) {
    Tell(Controllers, &IMapInfoControllers::AddController, controller);
}

void TJQMapInfoControllers::RemoveController(IMapInfoController* controller) {
    Tell(Controllers, &IMapInfoControllers::RemoveController, controller);
}

TJQMap::TJQMap(ComPtr<IMap2> map, ComPtr<IVeskObjectFactory2> factory)
    : Map(std::move(map)), Factory(std::move(factory)), Device(Map.As<IMapDevice>()), Graphics(Map.As<IMapGraphics>()),
      Tools(Ask(Map, &IMap::get_Tools)), Layers(Ask(Map, &IMap::get_Layers)),
      Controllers(Ask(Map, &IMap::get_MapInfoControllers)) {}

TJQCoordinateTransformer& TJQMap::Transformer() {
    if (!m_transformer)
        m_transformer.emplace(Ask(Map, &IMap::get_CoordinateTransformation));
    return *m_transformer;
}

TMapRectRec TJQMap::FullExtent() const {
    return MapRectFromIntf(Ask(Map, &IMap::get_FullExtent).Get());
}

void TJQMap::ShowFullExtent() {
    Tell(Map, &IMap::ShowFullExtent);
}

TMapRectRec TJQMap::VisibleRect() const {
    return MapRectFromIntf(Ask(Map, &IMap::GetMapVisibleRect).Get());
}

void TJQMap::SetMapVisibleRect(const TMapRectRec& rect, bool disableFly) {
    Tell(Map, &IMap::SetMapVisibleRect, MapRectToIntf(rect), ToVariantBool(disableFly));
}

TMapPosition TJQMap::Position() const {
    return {MapRectCenter(VisibleRect()), Device.Scale()};
}

void TJQMap::ShowPosition(const TMapPointRec& point, LONG scale, bool flash, bool disableFly) {
    Tell(Map, &IMap::ShowPos, MapPointToIntf(point), scale, ToVariantBool(flash), ToVariantBool(disableFly));
}

HWND TJQMap::Handle() const {
    return Ask(Map, &IMap::get_HWindow);
}

ComPtr<IPopupMenu> TJQMap::ContextMenu() const {
    return Ask(Map, &IMap::get_ContextMenu);
}

void TJQMap::Invalidate(bool redraw) {
    Tell(Map, &IMap::Invalidate, ToVariantBool(redraw));
}

void TJQMap::CopyMap(const TDevRectRec& source, HDC destDC, const TDevPointRec& destPoint) {
    Tell(Map, &IMap::CopyMap, DevRectToIntf(source), destDC, DevPointToIntf(destPoint));
}

ComPtr<ISelection> TJQMap::GetSelection(std::wstring_view tag, bool forceCreate) {
    return Ask(Map, &IMap::GetSelection, TextForHost(std::wstring(tag)), ToVariantBool(forceCreate));
}

ComPtr<ICallout> TJQMap::CreateInfoCard(IFeature* feature) {
    return Ask(Map, &IMap2::CreateInfoCard, feature);
}

void TJQMapControl::Assign(const TJQImplementor& source) {
    TJQChildControl::Assign(source);
    if (const auto* other = dynamic_cast<const TJQMapControl*>(&source))
        TJQMapControlSettings::operator=(*other);
}

void TJQMapControl::ClearEvents() {
    TJQChildControl::ClearEvents();
    OnCheckVisibility = nullptr;
    OnVisibleStateChanged = nullptr;
}

static bool IsHideInLegend(BSTR name) {
    return BstrView(name) == L"hideLegendItem";
}

HRESULT TJQMapControl::get_Property(BSTR name, VARIANT* value) {
    return IsHideInLegend(name) ? ApiResult(value, [&] { return HideInLegend; })
                                : TJQChildControl::get_Property(name, value);
}

HRESULT TJQMapControl::put_Property(BSTR name, VARIANT value) {
    if (!IsHideInLegend(name))
        return TJQChildControl::put_Property(name, value);
    return ApiCall([&] { HideInLegend = Variant(value).As(VT_BOOL).boolVal != VARIANT_FALSE; });
}

void TJQMapInfoController::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    if (const auto* other = dynamic_cast<const TJQMapInfoController*>(&source))
        TJQMapInfoEvents::operator=(*other);
}

void TJQMapInfoController::ClearEvents() {
    TJQImplementor::ClearEvents();
    TJQMapInfoEvents::operator=({});
}

HRESULT TJQMapInfoController::Check(IFeature* feature, VARIANT_BOOL* hasTab) {
    return ApiResult(hasTab, [&] {
        RequireArgument(feature);
        return Answer<bool>(OnFeatureCheck, *this, feature);
    });
}

HRESULT TJQMapInfoController::get_Title(BSTR* title) {
    return ApiCall(title, [&] {
        const auto text = Answer<std::wstring>(OnGetTabCaption, *this);
        *title = Bstr(text).Detach();
        return text.empty() ? S_FALSE : S_OK;
    });
}

HRESULT TJQMapInfoController::Fill(IFeature* feature, ICalloutTab* tab) {
    return ApiCall([&] {
        RequireArgument(feature && tab);
        Fire(OnTabFill, *this, feature, tab);
    });
}

HRESULT TJQMapInfoController::TabAction(ICalloutTab* tab, BSTR action) {
    return ApiCall([&] {
        RequireArgument(tab);
        Fire(OnTabAction, *this, tab, std::wstring(BstrView(action)));
    });
}

void TJQMapInfoLayerBlock::Terminate() {
    Controller = nullptr;
    Filler = nullptr;
    TJQMapControl::Terminate();
}

HRESULT TJQMapInfoLayerBlock::CheckVisible(LONG scale, DeviceType device, VARIANT_BOOL* isVisible) {
    return ApiResult(isVisible, [&] {
        Fire(OnCheckVisibility, *this, scale, device);
        return Visibility.Check(device, scale);
    });
}

HRESULT TJQMapInfoLayerBlock::SetFiller(IMapInfoLayerFiller* filler) {
    return ApiCall([&] { Filler = QueryAs<IMapInfoLayerFiller2>(filler); });
}

HRESULT TJQMapInfoLayerBlock::get_MapInfoController(IMapInfoController** controller) {
    return ApiResult(controller, [&] { return FalseIfNull(Controller); });
}

HRESULT TJQMapInfoLayerBlock::get_VisibleState(VARIANT_BOOL* state) {
    return ApiResult(state, [&] { return VisibleState; });
}

HRESULT TJQMapInfoLayerBlock::put_VisibleState(VARIANT_BOOL state) {
    return ApiCall([&] {
        VisibleState = state != VARIANT_FALSE;
        Fire(OnVisibleStateChanged, *this, VisibleState);
    });
}

} // namespace LumoLan
