#pragma once

#include "api/idl/Map.h"
#include "api/idl/Rasters.h"
#include "api/map/PluginCalls.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/engine/project/MarkerPile.h"

class MapView;
class PluginLayerLegendItemController;
class ShapeMarkers;

namespace VeskCore {
struct IPluginCustomDrawLayer;
}

/// The engine's layer for a plug-in's: it draws and finds the plug-in's shapes, or has the plug-in draw. A call of the
/// plug-in that fails ends the operation, and nobody hears of it. For the UI thread.
class JQWrpPluginLayer final : public jqMap::JQBaseObjLayerImpl, public jqMap::IPilingLayer, public RemovableWrapper {
public:
    /// Switches the layer off if the user left it so. Throws "Invalid plugin layer", "Invalid caption" and the
    /// plug-in's own failures. The map must outlive it.
    JQWrpPluginLayer(ComPtr<VeskCore::ILayer> layer, MapView& map);
    ~JQWrpPluginLayer() override;

    const ComPtr<VeskCore::ILayer>& GetPluginLayer() const { return m_layer; }
    const std::wstring& GetTag() const { return m_tag; }
    /// Once, for it may be long.
    std::wstring TakePlacementCode() { return std::move(m_placementCode); }
    /// Empty when there is no such shape.
    std::wstring GetShapeInfo(std::uint32_t objectId);
    /// Its label's text, whether it is drawn or not.
    std::wstring GetShapeName(std::uint32_t objectId);
    /// The ids in the cursor's order, of a hidden layer too. This alone throws what the plug-in fails with.
    std::vector<std::uint32_t> FindShapesMeeting(const jqMap::GeoObject& filter) const;

    /// Its line in the legend, which also goes when the wrapper does. Throws "Cannot create legend item for block".
    void CreateLegendItem();
    void RemoveLegendItem();

    const std::string& GetCode() const override;
    /// Once the plug-in has said that the layer is off, only SetVisible brings it back.
    Visibility IsVisible(bool withSubLayers) const override;
    /// Remembered for the next start.
    void SetVisible(bool visible, bool withSubLayers) override;
    bool IsVisibleAtScale(int scale) const override;
    bool IsLabelVisibleAtScale(int scale) const override;
    bool IsSelectable() const override { return m_selectable; }
    bool HasSymbolKind(int) const override { return true; }

    /// With its selected and identified shapes highlighted. Never on an overview.
    void Draw(jqMap::MarkerPile& pile, jqMap::DrawTarget target) override;
    void Draw(jqMap::IJQDevice& device, jqMap::DrawTarget target) override;
    /// Those of the shapes' markers. What the plug-in draws itself isn't known.
    std::vector<RECT> GetReservedPlaces(jqMap::IJQDevice& device) override;
    /// Draws the plug-in's present shape of that id.
    void DrawObject(const jqMap::GeoObject& object, jqMap::IJQDevice& device, jqMap::Highlight mode) override;
    /// Good only until the next call: callers must copy it.
    const jqMap::GeoObject* GetObject(std::uint32_t objectId) override;
    bool HasObject(std::uint32_t objectId) override { return GetObject(objectId) != nullptr; }
    bool Identify(jqMap::IJQDevice& device, const jqMap::tagGeoPoint& point, double tolerance,
                  jqMap::IIdentifyCallback& callback) override;

private:
    class ShapeReader;

    bool IsShown(int scale, VeskCore::DeviceType deviceType) const;
    bool AreLabelsShown(int scale, VeskCore::DeviceType deviceType) const;
    ShapeReader QueryShapes(const jqMap::GeoRect& area) const;
    /// The reader stands on the shape.
    std::optional<ShapeReader> FindShape(std::uint32_t objectId) const;

    void DrawShapes(jqMap::MarkerPile& pile, VeskCore::DeviceType deviceType);
    void DrawSelected(jqMap::MarkerPile& pile);
    void DrawHighlighted(std::uint32_t objectId, jqMap::MarkerPile& pile, std::optional<COLORREF> colour);
    COLORREF ColourOf(jqMap::Highlight mode) const;
    jqMap::GeoRect SearchArea(jqMap::IJQDevice& device, jqMap::tagGeoPoint point, int tolerance) const;

    const ComPtr<VeskCore::ILayer> m_layer;
    /// At least one of these two is there.
    const ComPtr<VeskCore::IPluginShapeLayer> m_shapeLayer;
    const ComPtr<VeskCore::IPluginCustomDrawLayer> m_customDrawLayer;
    MapView& m_map;
    std::wstring m_tag;
    std::wstring m_placementCode;
    bool m_selectable = false;
    mutable bool m_visible = true;
    /// How far from its point a marker reached when the window was last drawn, in pixels.
    int m_largestMarkerExtent = 0;
    /// Of the last drawing into a window, so that logos needn't ask the plug-in for the same shapes again.
    std::shared_ptr<ShapeMarkers> m_drawnMarkers;
    jqMap::GeoRect m_drawnArea;
    jqMap::GeoObject m_fetched;
    std::unique_ptr<PluginLayerLegendItemController> m_legendItem;
};
