#include "api/map/MapCOMObject.h"

#include "api/idl/MapInfo.h"
#include "api/idl/Menus.h"
#include "api/map/callouts/CalloutCOMObject.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "map/ui/MapView.h"

using namespace VeskCore;
using namespace VeskUtil;

MapCOMObject::MapCOMObject() = default;

MapCOMObject::~MapCOMObject() = default;

void MapCOMObject::Detach() {
    if (!IsAttached())
        return;
    MapView& map = GetContent();
    WrapperCOMBase::Detach();
    DetachGraphics();
    DetachLayers(map);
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
    return ApiResult(controllers, [&] { return GetContent().GetMapInfoControllers(); });
}

HRESULT MapCOMObject::GetSelection(BSTR, VARIANT_BOOL, ISelection** selection) {
    return ApiCall(selection, [&] { return NotImplemented(); });
}
