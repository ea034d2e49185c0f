#include "api/map/MapCOMObject.h"

#include "api/idl/Menus.h"
#include "api/map/layers/LayerCOMObject.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/layers/LayerKeys.h"

using namespace VeskCore;
using namespace VeskUtil;

MapCOMObject::MapCOMObject() = default;

MapCOMObject::~MapCOMObject() = default;

void MapCOMObject::Detach() {
    WrapperCOMBase::Detach();
    for (const auto& [layer, object] : m_layerObjects)
        object->Detach();
}

// The map

HRESULT MapCOMObject::get_FullExtent(IMapRect** rect) {
    return ApiResult(rect, [&] { return MakeMapRect(GetContent().GetFullExtent()); });
}

HRESULT MapCOMObject::ShowFullExtent() {
    return ApiCall([&] { GetContent().ShowWholeMap(); });
}

HRESULT MapCOMObject::Invalidate(VARIANT_BOOL forceRedraw) {
    return ApiCall([&] {
        jqMap::IJQMapView& view = GetContent().GetView();
        forceRedraw ? view.RedrawMap() : view.Invalidate();
    });
}

HRESULT MapCOMObject::ShowPos(IMapPoint* point, LONG scale, VARIANT_BOOL flash, VARIANT_BOOL disableFly) {
    return ApiCall([&] {
        RequireArgument(point);
        const jqMap::tagGeoPoint centre = ReadMapPoint(point);
        GetContent().GetView().FlashObject(centre, scale, {.animate = !disableFly}, flash != VARIANT_FALSE);
    });
}

HRESULT MapCOMObject::SetMapVisibleRect(IMapRect* rect, VARIANT_BOOL disableFly) {
    return ApiCall([&] {
        RequireArgument(rect);
        const jqMap::GeoRect extent = ReadMapRect(rect);
        GetContent().GetView().SetExtent(extent, {.animate = !disableFly});
    });
}

HRESULT MapCOMObject::GetMapVisibleRect(IMapRect** rect) {
    return ApiResult(rect, [&] { return MakeMapRectRO(GetContent().GetVisibleExtent()); });
}

HRESULT MapCOMObject::get_HWindow(HWND* window) {
    return ApiResult(window, [&] { return GetContent().Handle(); });
}

HRESULT MapCOMObject::get_Layers(ILayerCollection** layers) {
    if (!layers && !IsAttached())
        return E_FAIL;
    return ApiResult(layers, [&] {
        GetContent();
        return ComPtr<ILayerCollection>(this);
    });
}

HRESULT MapCOMObject::get_Tools(IMapTools** tools) {
    if (!tools && !IsAttached())
        return E_FAIL;
    return ApiCall(tools, [&] { return NotImplemented(); });
}

HRESULT MapCOMObject::get_ContextMenu(IPopupMenu** menu) {
    return ApiResult(menu, [&] { return &GetContent().GetPopupMenu(); });
}

HRESULT MapCOMObject::CopyMap(IDevRect* source, HDC dc, IDevPoint* destination) {
    return ApiCall([&] {
        const RECT from = ReadDevRect(source);
        const POINT to = ReadDevPoint(destination);
        GetContent().GetView().PaintTo(dc, to.x, to.y, from.left, from.top, Ask(source, &IDevRect::get_Width),
                                       Ask(source, &IDevRect::get_Height));
    });
}

HRESULT MapCOMObject::get_CoordinateTransformation(IUnknown** transformation) {
    return ApiResult(transformation, [&] { return FalseIfNull(GetContent().GetCoordinateTransformation()); });
}

HRESULT MapCOMObject::get_MapInfoControllers(IMapInfoControllers** controllers) {
    return ApiCall(controllers, [&] { return NotImplemented(); });
}

HRESULT MapCOMObject::GetSelection(BSTR, VARIANT_BOOL, ISelection** selection) {
    return ApiCall(selection, [&] { return NotImplemented(); });
}

HRESULT MapCOMObject::CreateInfoCard(IFeature* feature, ICallout** callout) {
    return ApiCall(callout, [&] { return feature ? NotImplemented() : E_INVALIDARG; });
}

// Its layers

ComPtr<ILayer> MapCOMObject::GetLayerObject(jqMap::IJQMapLayer* layer) {
    BaseViewThreadContext& context = GetContent().GetContext();
    if (!layer)
        return nullptr;

    jqMap::IJQMapLayer& representative = RepresentativeLayer(*layer);
    auto cached = m_layerObjects.find(&representative);
    if (cached == m_layerObjects.end())
        cached = m_layerObjects.emplace(&representative, CreateLayerObject(context, representative)).first;
    return cached->second;
}

HRESULT MapCOMObject::GetLayerById(LONG id, ILayer** layer) {
    return ApiResult(layer, [&] { return FalseIfNull(GetLayerObject(GetContent().GetProject().GetLayerById(id))); });
}

HRESULT MapCOMObject::AddLayer(ILayer* layer) {
    return layer || !IsAttached() ? NotImplemented() : E_INVALIDARG;
}

HRESULT MapCOMObject::RemoveLayer(ILayer* layer) {
    return layer || !IsAttached() ? NotImplemented() : E_INVALIDARG;
}

HRESULT MapCOMObject::FindLayer(BSTR tag, ILayer** layer) {
    if (!layer && !IsAttached())
        return E_FAIL;
    return ApiResult(layer, [&] {
        const jqMap::IJQMapProject& project = GetContent().GetProject();
        const std::wstring_view name = RequireText(tag);
        jqMap::IJQMapLayer* found =
            IsProjectLayerTag(name) ? project.GetLayerByName(ProjectLayerNameFromTag(name), false) : nullptr;
        return FalseIfNull(GetLayerObject(found));
    });
}

HRESULT MapCOMObject::get_MapInfoLayer(IVeskLayer*, IMapInfoLayer** infoLayer) {
    if (!infoLayer && !IsAttached())
        return E_FAIL;
    return ApiCall(infoLayer, [&] { return NotImplemented(); });
}
