#include "api/map/MapCOMObject.h"

#include "api/idl/MapInfo.h"
#include "api/idl/Menus.h"
#include "api/map/callouts/CalloutCOMObject.h"
#include "api/map/layers/LayerObjects.h"
#include "api/map/selection/SelectionCOMObject.h"
#include "api/map/tools/BaseToolComObject.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "core/text/Conversion.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"

using namespace VeskCore;
using namespace VeskUtil;

MapCOMObject::MapCOMObject() : m_layers(std::make_unique<LayerObjects>()) {}

MapCOMObject::~MapCOMObject() = default;

void MapCOMObject::Detach() {
    if (!IsAttached())
        return;
    MapView& map = GetContent();
    WrapperCOMBase::Detach();
    DetachGraphics(map.GetView());
    DetachTools(map.GetView());
    for (const auto& [selection, object] : std::exchange(m_selectionObjects, {}))
        object->Detach();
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
        MapView& map = GetContent();
        if (!forceRedraw)
            map.GetView().Invalidate();
        else if (IsWindowVisible(map.Handle()))
            map.GetView().RedrawMap();
        else
            map.RefreshMap(); // the print preview may show it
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
    return ApiResult(tools, [&] {
        GetContent();
        return ComPtr<IMapTools>(this);
    });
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

HRESULT MapCOMObject::GetSelection(BSTR tag, VARIANT_BOOL forceCreate, ISelection** result) {
    return ApiResult(result, [&]() -> std::optional<ComPtr<SelectionCOMObject>> {
        MapView& map = GetContent();
        jqMap::SelectionSetImpl& set = map.GetProject().GetSelectionSet();
        // The name ends at its first U+0000.
        const std::string name = WideToAnsi(BstrView(tag)).c_str();
        jqMap::SelectionImpl* selection = set.GetLayerSelection(name.c_str());
        if (!selection && !forceCreate)
            return std::nullopt;
        if (!selection)
            selection = &set.CreateSet(name);

        ComPtr<SelectionCOMObject>& object = m_selectionObjects[selection];
        if (!object)
            object = CreateSelectionCOMObject(map.GetContext(), *selection);
        return object;
    });
}

// The device

HRESULT MapCOMObject::get_Type(DeviceType* type) {
    return ApiResult(type, [] { return DeviceTypeWindow; });
}

jqMap::IJQDevice* MapCOMObject::GetDevice() const {
    return IsAttached() ? GetContent().GetView().GetTransformationDevice() : nullptr;
}
