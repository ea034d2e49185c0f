#pragma once

#include "api/idl/MapPlugins.h"
#include "api/idl/Symbols.h"
#include "plugins/layers/api/JQMapControls.h"

// Layers whose shapes the program draws.

namespace LumoLayer {

/// An object on the map, as the program will read it. What each picture of the map needs comes first: of hundreds of
/// thousands, most of the time goes into fetching them from memory.
struct TJQShape {
    /// The layer's number for it.
    LONG OID = 0;
    VeskCore::ComponentDimension Kind = VeskCore::ComponentDimensionPoint;
    /// Used when there is no OnGetVisible.
    bool Visible = true;
    bool LabelVisible = false;
    std::vector<TMapPointRec> Points;
    /// Of the kind that the shape takes.
    ComPtr<VeskCore::ISymbol> Symbol;
    /// Of an icon, which covers another part of the map at each scale: its edges in pixels from the point.
    std::optional<TMapRectRec> Icon;
    /// The shape is drawn where this meets the visible part of the map. That of an icon follows the scale.
    TMapRectRec Bounds;
    std::function<void(TJQShape&, bool&)> OnGetVisible;

    /// Null leaves the label's place to the program.
    ComPtr<VeskCore::IMapPoint> LabelAnchor;
    ComPtr<VeskCore::ITextSymbol> TextSymbol;
    std::wstring Label;
    /// The HTML of its callout.
    std::wstring Info;
    /// Before Info is read.
    std::function<void(TJQShape&)> OnGetInfo;

    void ReleaseSymbols();
};

class TJQPluginShapeCursor : public ExtendedObject<TJQImplementor, VeskCore::IPluginShapeCursor> {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT Next(VeskCore::IShapeFill* fill, VARIANT_BOOL* found) override;
    HRESULT get_ShapeInfo(BSTR* info) override;
    HRESULT get_Label(BSTR* label) override;
    HRESULT get_LabelAnchor(VeskCore::IMapPoint** anchor) override;
    HRESULT get_TextSymbol(VeskCore::ITextSymbol** symbol) override;
    HRESULT get_MarkerSymbol(VeskCore::IMarkerSymbol** symbol) override;
    HRESULT get_LineSymbol(VeskCore::ILineSymbol** symbol) override;
    HRESULT get_FillSymbol(VeskCore::IFillSymbol** symbol) override;

    /// The shape has to last until the next call. Null ends the walk.
    std::function<void(TJQPluginShapeCursor&, TJQShape*&)> OnNext;

    /// The one of which the cursor speaks.
    TJQShape* Current = nullptr;

protected:
    ~TJQPluginShapeCursor() override = default;

    virtual TJQShape* GetNext() { return Adjusted(static_cast<TJQShape*>(nullptr), OnNext, *this); }
};

class TJQLayer : public ExtendedObject<TJQMapControl, VeskCore::ILayer> {
public:
    void Terminate() override;

    /// E_INVALIDARG without a map, else the program's result.
    HRESULT Register(const ComPtr<VeskCore::IMap>& map);
    void Unregister() { m_layers.Remove(this); }

    HRESULT CheckVisible(LONG scale, VeskCore::DeviceType device, VARIANT_BOOL* isVisible) override;
    HRESULT get_VisibleState(VARIANT_BOOL* state) override { return GetVisibleState(state); }
    HRESULT put_VisibleState(VARIANT_BOOL state) override { return PutVisibleState(state); }

protected:
    ~TJQLayer() override = default;

private:
    Registration<VeskCore::ILayerCollection, &VeskCore::ILayerCollection::AddLayer,
                 &VeskCore::ILayerCollection::RemoveLayer>
        m_layers;
};

class TJQPluginShapeLayer;

struct TJQShapeLayerSettings {
    TJQMapVisibility LabelVisibility;
    bool ScalableSymbol = false;
    bool Selectable = true;
    LONG ReferenceScale = 1;

    std::function<void(TJQPluginShapeLayer&, VeskCore::IMapRect*, ComPtr<VeskCore::IPluginShapeCursor>&)> OnQueryShapes;
    std::function<void(TJQPluginShapeLayer&, LONG /*id*/, ComPtr<VeskCore::IPluginShapeCursor>&)> OnQueryShape;
};

/// Asks the plug-in for the shapes each time.
class TJQPluginShapeLayer : public ExtendedObject<TJQLayer, VeskCore::IPluginShapeLayer>, public TJQShapeLayerSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT CheckLabelVisible(LONG scale, VeskCore::DeviceType device, VARIANT_BOOL* isVisible) override;
    HRESULT get_Selectable(VARIANT_BOOL* isSelectable) override;
    HRESULT get_ScalableSymbol(VARIANT_BOOL* isScalable) override;
    HRESULT get_ReferenceScale(LONG* scale) override;
    HRESULT QueryShapes(VeskCore::IMapRect* rect, VeskCore::IPluginShapeCursor** cursor) override;
    HRESULT QueryShapeById(LONG id, VeskCore::IPluginShapeCursor** cursor) override;

protected:
    ~TJQPluginShapeLayer() override = default;
};

/// Lists its shapes, which stay the plug-in's: each must be removed before it is destroyed, or the layer released.
class TJQStdShapeLayer : public TJQPluginShapeLayer {
public:
    void Assign(const TJQImplementor& source) override;
    /// Forgets the shapes too.
    void Abandon() override;

    /// Numbers the shape. No number is given twice.
    void AddShape(TJQShape& shape);
    void RemoveShape(const TJQShape& shape);
    bool HasShape(const TJQShape& shape) const;

    HRESULT QueryShapes(VeskCore::IMapRect* rect, VeskCore::IPluginShapeCursor** cursor) override;
    HRESULT QueryShapeById(LONG id, VeskCore::IPluginShapeCursor** cursor) override;

    /// On the map, as of the last drawing.
    double PixelSize = 0;

protected:
    ~TJQStdShapeLayer() override = default;

private:
    class Walk;
    struct Entry {
        LONG id;
        TJQShape* shape; ///< null once it has been removed
    };

    /// Null when there is no such shape.
    TJQShape* Find(LONG id) const;
    bool IsShown(TJQShape& shape, const TMapRectRec& area) const;

    /// By their numbers.
    std::vector<Entry> m_shapes;
    std::size_t m_removed = 0;
    LONG m_lastId = 0;
};

} // namespace LumoLayer
