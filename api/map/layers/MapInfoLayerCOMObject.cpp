#include "api/map/layers/MapInfoLayerCOMObject.h"

#include "api/idl/Rasters.h"
#include "map/engine/data/MapText.h"
#include "map/ui/MapView.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/ui/marks/VeskMapInfoLayer.h"
#include "platform/objects/Additions.h"

using namespace VeskCore;

void MapInfoLayerCOMObject::Attach(VeskMapInfoLayer* layer) {
    WrapperCOMBase::Attach(layer);
    Set(layer->GetTag(), jqMap::FromMapText(layer->GetName()));
}

HRESULT MapInfoLayerCOMObject::get_VisibleState(VARIANT_BOOL* visible) {
    return ApiResult(visible, [&] { return GetContent().IsVisible(false) != jqMap::IJQMapLayer::kHidden; });
}

HRESULT MapInfoLayerCOMObject::put_VisibleState(VARIANT_BOOL visible) {
    return ApiCall([&] {
        GetContent().SetVisible(visible != VARIANT_FALSE, false);
        GetContent().GetMap().RefreshMap();
    });
}

HRESULT MapInfoLayerCOMObject::CheckVisible(LONG scale, DeviceType type, VARIANT_BOOL* visible) {
    return ApiResult(visible, [&] {
        const VeskMapInfoLayer& layer = GetContent();
        RequireArgument(type >= DeviceTypeWindow && type <= DeviceTypePrinter);
        return layer.IsVisibleAtScale(scale);
    });
}

HRESULT MapInfoLayerCOMObject::Register(IMapInfoLayerBlock* block) {
    return ApiCall([&] {
        RequireArgument(block);
        VeskMapInfoLayer& layer = GetContent();
        if (!IsPluginLayerPlacement(Ask(QueryAs<IControlPlacement>(block), &IControlPlacement::get_PlacementCode)))
            RefuseCall(E_FAIL);
        layer.RegisterBlock(block);
        Platform::NoteAddition(*this, block, [this, block] { Unregister(block); });
    });
}

HRESULT MapInfoLayerCOMObject::Unregister(IMapInfoLayerBlock* block) {
    return ApiCall([&] {
        RequireArgument(block);
        GetContent().RemoveBlock(block);
        Platform::NoteRemoval(*this, block);
    });
}
