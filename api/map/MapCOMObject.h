#pragma once

#include "api/idl/Callouts.h"
#include "api/idl/Map.h"
#include "api/util/MapDevice.h"
#include "api/util/Wrappers.h"

#include <map>
#include <set>

class BaseToolComObject;
class CalloutCOMObject;
class MapView;
class SelectionCOMObject;
struct LayerEntry;
struct LayerObjects;

namespace jqMap {
class IJQGraphic;
class IJQMapLayer;
class IJQMapView;
class IJQTool;
class SelectionImpl;
} // namespace jqMap

namespace VeskHidden {

/// A map of the program's own making.
struct IMapPriv : VeskCore::IMap {
    static constexpr IID kIid{0xBA1295A2, 0x9125, 0x4278, {0xBD, 0x2A, 0x49, 0xFE, 0xF1, 0x11, 0x9F, 0x22}};
    using Base = VeskCore::IMap;

    /// By the engine's number of the layer; S_FALSE when there is none.
    virtual HRESULT GetLayerById(LONG id, VeskCore::ILayer** layer) = 0;
};

} // namespace VeskHidden

/// A map window as all clients of the plug-in API see it, with its layers, tools and graphics, and as a device.
/// MapView::GetMapCOMObject makes it.
class MapCOMObject final
    : public WrapperCOMBase<MapView, VeskCore::IMap2, VeskHidden::IMapPriv, VeskCore::IMapGraphics,
                            VeskCore::ILayerCollection, VeskCore::IMapTools, VeskUtil::MapDeviceImpl> {
public:
    MapCOMObject();

    /// The objects that it has handed out are cut off with it, and what it has added leaves the map.
    void Detach() override;

    /// The same object each time, also for the layers that are nested in it without a tag of their own; null for null.
    /// Throws when the map object is detached.
    ComPtr<VeskCore::ILayer> GetLayerObject(jqMap::IJQMapLayer* layer);
    /// The layer that the object stands for; null when it is none of this map's.
    jqMap::IJQMapLayer* FindMapLayer(IUnknown* object) const;

    /// The view is about to delete it.
    void OnGraphicRemoved(jqMap::IJQGraphic& graphic);

    // IMap and IMap2
    HRESULT get_FullExtent(VeskCore::IMapRect** rect) override;
    HRESULT ShowFullExtent() override;
    HRESULT Invalidate(VARIANT_BOOL forceRedraw) override;
    HRESULT ShowPos(VeskCore::IMapPoint* point, LONG scale, VARIANT_BOOL flash, VARIANT_BOOL disableFly) override;
    HRESULT SetMapVisibleRect(VeskCore::IMapRect* rect, VARIANT_BOOL disableFly) override;
    HRESULT GetMapVisibleRect(VeskCore::IMapRect** rect) override;
    HRESULT get_HWindow(HWND* window) override;
    HRESULT get_Layers(VeskCore::ILayerCollection** layers) override;
    HRESULT get_Tools(VeskCore::IMapTools** tools) override;
    HRESULT get_ContextMenu(VeskCore::IPopupMenu** menu) override;
    HRESULT CopyMap(VeskCore::IDevRect* source, HDC dc, VeskCore::IDevPoint* destination) override;
    HRESULT get_CoordinateTransformation(IUnknown** transformation) override;
    HRESULT get_MapInfoControllers(VeskCore::IMapInfoControllers** controllers) override;
    HRESULT GetSelection(BSTR tag, VARIANT_BOOL forceCreate, VeskCore::ISelection** selection) override;
    HRESULT CreateInfoCard(VeskCore::IFeature* feature, VeskCore::ICallout** callout) override;

    // IMapPriv
    HRESULT GetLayerById(LONG id, VeskCore::ILayer** layer) override;

    // IMapGraphics, in MapCOMObjectGraphics.cpp
    HRESULT CreateCallout(VeskCore::IMapPoint* anchor, VARIANT_BOOL autoClose, VeskCore::IDevPoint* vector,
                          VeskCore::IDevSize* size, VeskCore::ICallout** result) override;
    HRESULT AddGraphic(VeskCore::IGraphicBase* graphic) override;
    HRESULT RemoveGraphic(VeskCore::IGraphicBase* graphic) override;
    HRESULT BringToFront(VeskCore::IGraphicBase* graphic, VARIANT_BOOL redraw) override;
    HRESULT SendToBack(VeskCore::IGraphicBase* graphic, VARIANT_BOOL redraw) override;
    HRESULT get_GraphicCount(LONG* count) override;
    HRESULT get_GraphicByIndex(LONG index, VeskCore::IGraphicBase** graphic) override;
    HRESULT get_GraphicByPosition(VeskCore::IMapPoint* position, VeskCore::IGraphicBase** graphic) override;
    HRESULT get_GraphicByTag(BSTR tag, VeskCore::IGraphicBase** graphic) override;

    // ILayerCollection
    HRESULT AddLayer(VeskCore::ILayer* layer) override;
    HRESULT RemoveLayer(VeskCore::ILayer* layer) override;
    HRESULT FindLayer(BSTR tag, VeskCore::ILayer** layer) override;
    HRESULT get_MapInfoLayer(VeskCore::IVeskLayer* layer, VeskCore::IMapInfoLayer** infoLayer) override;

    // IMapTools, in MapCOMObjectTools.cpp
    HRESULT AddTool(VeskCore::IToolBase* tool) override;
    HRESULT RemoveTool(VeskCore::IToolBase* tool) override;
    HRESULT putref_CurrentTool(VeskCore::IToolBase* tool) override;
    HRESULT get_CurrentTool(VeskCore::IToolBase** tool) override;
    HRESULT FindTool(BSTR tag, VeskCore::IToolBase** tool) override;
    HRESULT SetDefaultTool() override;

    // IMapDevice
    HRESULT get_Type(VeskCore::DeviceType* type) override;
    /// The view's scale device, which has no pixels.
    jqMap::IJQDevice* GetDevice() const override;

private:
    ~MapCOMObject() override;

    /// Puts the layer into the project, under the added layers whose placement codes come after its own. Throws
    /// "duplicate layer tag".
    void RegisterLayer(std::unique_ptr<jqMap::IJQMapLayer> layer, LayerEntry entry);
    /// Of those that have been asked for or added; null when there is none.
    ComPtr<VeskCore::ILayer> FindCachedLayer(std::wstring_view tag) const;
    ComPtr<VeskCore::ILayer> ProvideMapInfoLayer(jqMap::IJQMapLayer& baseLayer);
    void DetachLayers(MapView& map);

    /// The same object each time; null for null.
    ComPtr<VeskCore::IToolBase> GetToolObject(jqMap::IJQTool* tool);
    void DetachTools(jqMap::IJQMapView& view);

    /// The same object each time; null for null, and for a graphic that has none.
    ComPtr<VeskCore::IGraphicBase> GetGraphicObject(jqMap::IJQGraphic* graphic);
    void DetachGraphics(jqMap::IJQMapView& view);

    const std::unique_ptr<LayerObjects> m_layers;
    /// By the tools' numbers.
    std::map<int, ComPtr<BaseToolComObject>> m_builtInTools;
    std::set<int> m_pluginTools;
    std::map<const jqMap::SelectionImpl*, ComPtr<SelectionCOMObject>> m_selectionObjects;
    std::map<const jqMap::IJQGraphic*, ComPtr<CalloutCOMObject>> m_shownCallouts;
    /// Also those that only a client holds.
    const std::shared_ptr<std::set<CalloutCOMObject*>> m_callouts = std::make_shared<std::set<CalloutCOMObject*>>();
};
