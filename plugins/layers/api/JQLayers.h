#pragma once

#include "api/idl/MapPlugins.h"
#include "api/idl/Symbols.h"
#include "plugins/layers/api/JQMapControls.h"

#include <map>

// Layers whose shapes the program draws.

namespace LumoLayer {

/// An object on the map, as the program will read it.
struct TJQShape {
    /// Used when there is no OnGetVisible.
    bool Visible = true;
    VeskCore::ComponentDimension Kind = VeskCore::ComponentDimensionPoint;
    /// The layer's number for it.
    LONG OID = 0;
    std::vector<TMapPointRec> Points;
    /// The HTML of its callout.
    std::wstring Info;
    bool LabelVisible = false;
    std::wstring Label;
    /// Null leaves the label's place to the program.
    ComPtr<VeskCore::IMapPoint> LabelAnchor;
    ComPtr<VeskCore::ITextSymbol> TextSymbol;
    /// Of the kind that the shape takes.
    ComPtr<VeskCore::ISymbol> Symbol;
    /// The shape is drawn where this meets the visible part of the map.
    TMapRectRec Bounds;

    /// Before Info is read.
    std::function<void(TJQShape&)> OnGetInfo;
    std::function<void(TJQShape&, bool&)> OnGetVisible;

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

protected:
    ~TJQStdShapeLayer() override = default;

private:
    /// Null when there is no such shape.
    TJQShape* Find(LONG id) const;
    /// A cursor that begins with the last number; null for none.
    ComPtr<TJQPluginShapeCursor> Walk(std::vector<LONG> ids);

    /// By their numbers.
    std::map<LONG, TJQShape*> m_shapes;
    LONG m_lastId = 0;
};

} // namespace LumoLayer
