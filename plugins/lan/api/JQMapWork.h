#pragma once

#include "api/idl/Factory.h"
#include "api/idl/Map.h"
#include "api/idl/MapInfo.h"
#include "api/idl/MapInfoLayer.h"
#include "plugins/lan/api/JQClasses.h"
#include "plugins/lan/api/JQRibbon.h"

// The map of a city, and what the plug-in adds to it.

namespace LumoLan {

class TJQMapDevice : public TJQWrapper {
public:
    explicit TJQMapDevice(ComPtr<VeskCore::IMapDevice> device) : Device(std::move(device)) {}
    ComPtr<IUnknown> GetUnk() const override { return Device; }

    VeskCore::DeviceType Typ() const;
    HDC DC() const;
    TDevRectRec Rect() const;
    LONG Scale() const;

    TDevPointRec MapToDevice(const TMapPointRec& point) const;
    TMapPointRec DeviceToMap(const TDevPointRec& point) const;
    LONG MapToDeviceMeasure(double length) const;
    double DeviceToMapMeasure(LONG length) const;
    // These convert the corners only. Where a device's Y runs downwards, MinY becomes the greater one.
    TDevRectRec MapRectToDevRect(const TMapRectRec& rect) const;
    TMapRectRec DevRectToMapRect(const TDevRectRec& rect) const;

    const ComPtr<VeskCore::IMapDevice> Device;
};

class TJQMapGraphics : public TJQWrapper {
public:
    explicit TJQMapGraphics(ComPtr<VeskCore::IMapGraphics> graphics) : Graphics(std::move(graphics)) {}
    ComPtr<IUnknown> GetUnk() const override { return Graphics; }

    ComPtr<VeskCore::ICallout> CreateCallout(const TMapPointRec& anchor, bool autoClose, const TDevPointRec& vector,
                                             const TDevPointRec& size);
    void AppendGraphic(VeskCore::IGraphicBase* graphic);
    void RemoveGraphic(VeskCore::IGraphicBase* graphic);
    void BringToFront(VeskCore::IGraphicBase* graphic, bool redraw);
    void SendToBack(VeskCore::IGraphicBase* graphic, bool redraw);
    LONG GraphicCount() const;
    ComPtr<VeskCore::IGraphicBase> GetGraphicByIndex(LONG index) const;
    ComPtr<VeskCore::IGraphicBase> GetGraphicByTag(std::wstring_view tag) const;
    ComPtr<VeskCore::IGraphicBase> GetGraphicByPos(const TMapPointRec& position) const;

    const ComPtr<VeskCore::IMapGraphics> Graphics;
};

class TJQCoordinateTransformer : public TJQWrapper {
public:
    /// The object has both interfaces.
    explicit TJQCoordinateTransformer(const ComPtr<IUnknown>& transformation);
    ComPtr<IUnknown> GetUnk() const override { return TransUtm; }

    std::wstring Spheroid() const;
    std::wstring UTMZone() const;
    TMapPointRec LocalToGeo(const TMapPointRec& point) const;
    TMapPointRec GeoToLocal(const TMapPointRec& point) const;
    TMapPointRec LocalToUtm(const TMapPointRec& point) const;
    TMapPointRec UtmToLocal(const TMapPointRec& point) const;
    // These convert the corners only.
    TMapRectRec LocalRectToGeo(const TMapRectRec& rect) const;
    TMapRectRec LocalRectToUtm(const TMapRectRec& rect) const;

    const ComPtr<VeskCore::IMapCoordinateTransformationGeo> TransGeo;
    const ComPtr<VeskCore::IMapCoordinateTransformationUTM> TransUtm;
};

class TJQMapTools : public TJQWrapper {
public:
    explicit TJQMapTools(ComPtr<VeskCore::IMapTools> tools) : Tools(std::move(tools)) {}
    ComPtr<IUnknown> GetUnk() const override { return Tools; }

    void AppendTool(VeskCore::IToolBase* tool);
    void RemoveTool(VeskCore::IToolBase* tool);
    void RemoveTool(std::wstring_view tag);
    ComPtr<VeskCore::IToolBase> FindTool(std::wstring_view tag) const;
    ComPtr<VeskCore::IToolBase> CurrTool() const;
    void SetCurrTool(VeskCore::IToolBase* tool);
    void SetDefaultTool();

    const ComPtr<VeskCore::IMapTools> Tools;
};

class TJQLayerCollection : public TJQWrapper {
public:
    explicit TJQLayerCollection(ComPtr<VeskCore::ILayerCollection> layers) : Layers(std::move(layers)) {}
    ComPtr<IUnknown> GetUnk() const override { return Layers; }

    void AppendLayer(VeskCore::ILayer* layer);
    void RemoveLayer(VeskCore::ILayer* layer);
    ComPtr<VeskCore::ILayer> FindLayer(std::wstring_view tag) const;
    ComPtr<VeskCore::IMapInfoLayer> GetMapInfoLayer(VeskCore::IVeskLayer* layer) const;
    /// Null for a map without buildings.
    ComPtr<VeskCore::IMapInfoLayer> BuildingsInfoLayer() const;

    const ComPtr<VeskCore::ILayerCollection> Layers;
};

class TJQMapInfoControllers : public TJQWrapper {
public:
    explicit TJQMapInfoControllers(ComPtr<VeskCore::IMapInfoControllers> controllers)
        : Controllers(std::move(controllers)) {}
    ComPtr<IUnknown> GetUnk() const override { return Controllers; }

    void AppendController(VeskCore::IMapInfoController* controller);
    void RemoveController(VeskCore::IMapInfoController* controller);

    const ComPtr<VeskCore::IMapInfoControllers> Controllers;
};

struct TMapPosition {
    TMapPointRec Center;
    LONG Scale = 0;
};

class TJQMap : public TJQWrapper {
public:
    TJQMap(ComPtr<VeskCore::IMap2> map, ComPtr<VeskCore::IVeskObjectFactory2> factory);
    ComPtr<IUnknown> GetUnk() const override { return Map; }

    /// Its calls throw _com_error for a city that doesn't say where on the earth it lies.
    TJQCoordinateTransformer& Transformer();

    TMapRectRec FullExtent() const;
    void ShowFullExtent();
    TMapRectRec VisibleRect() const;
    /// Without a flight, unlike SetMapVisibleRect(rect, false).
    void SetVisibleRect(const TMapRectRec& rect) { SetMapVisibleRect(rect, true); }
    void SetMapVisibleRect(const TMapRectRec& rect, bool disableFly);
    TMapPosition Position() const;
    /// Without a flight.
    void SetPosition(const TMapPosition& position) { ShowPosition(position.Center, position.Scale, false, true); }
    /// A scale of 0 keeps the current one.
    void ShowPosition(const TMapPointRec& point, LONG scale, bool flash, bool disableFly);

    HWND Handle() const;
    ComPtr<VeskCore::IPopupMenu> ContextMenu() const;
    /// Without `redraw` only what lies over the map is drawn anew.
    void Invalidate(bool redraw);
    void CopyMap(const TDevRectRec& source, HDC destDC, const TDevPointRec& destPoint);
    /// An empty tag names the map's own selection.
    ComPtr<VeskCore::ISelection> GetSelection(std::wstring_view tag, bool forceCreate);
    ComPtr<VeskCore::ICallout> CreateInfoCard(VeskCore::IFeature* feature);

    const ComPtr<VeskCore::IMap2> Map;
    const ComPtr<VeskCore::IVeskObjectFactory2> Factory;
    TJQMapDevice Device;
    TJQMapGraphics Graphics;
    TJQMapTools Tools;
    TJQLayerCollection Layers;
    TJQMapInfoControllers Controllers;

private:
    std::optional<TJQCoordinateTransformer> m_transformer;
};

class TJQMapControl;

struct TJQMapControlSettings {
    TMapVisibility Visibility;
    bool VisibleState = true;
    /// The property "hideLegendItem".
    bool HideInLegend = false;

    /// Before each drawing; it may change Visibility.
    std::function<void(TJQMapControl&, LONG /*scale*/, VeskCore::DeviceType)> OnCheckVisibility;
    std::function<void(TJQMapControl&, bool)> OnVisibleStateChanged;
};

class TJQMapControl : public TJQChildControl, public TJQMapControlSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT get_Property(BSTR name, VARIANT* value) override;
    HRESULT put_Property(BSTR name, VARIANT value) override;

protected:
    ~TJQMapControl() override = default;
};

class TJQMapInfoController;

struct TJQMapInfoEvents {
    template <class... Parameters>
    using Event = std::function<void(TJQMapInfoController&, Parameters...)>;

    /// Whether there is something to tell of the object.
    Event<VeskCore::IFeature*, bool&> OnFeatureCheck;
    Event<std::wstring&> OnGetTabCaption;
    Event<VeskCore::IFeature*, VeskCore::ICalloutTab*> OnTabFill;
    /// `controller->OnTabAction` is this event, not the program's call of that name.
    Event<VeskCore::ICalloutTab*, const std::wstring& /*elemId*/> OnTabAction;
};

/// The program's call whose name belongs to an event here.
class TJQMapInfoCalls : public VeskCore::IMapInfoController {
public:
    HRESULT OnTabAction(VeskCore::ICalloutTab* tab, BSTR action) final { return TabAction(tab, action); }

protected:
    ~TJQMapInfoCalls() = default;
    virtual HRESULT TabAction(VeskCore::ICalloutTab* tab, BSTR action) = 0;
};

/// Has a tab in the callouts of the map's objects.
class TJQMapInfoController : public ExtendedObject<TJQImplementor, TJQMapInfoCalls>, public TJQMapInfoEvents {
public:
    using TJQMapInfoEvents::OnTabAction;

    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT Check(VeskCore::IFeature* feature, VARIANT_BOOL* hasTab) override;
    HRESULT get_Title(BSTR* title) override;
    HRESULT Fill(VeskCore::IFeature* feature, VeskCore::ICalloutTab* tab) override;

protected:
    ~TJQMapInfoController() override = default;
    HRESULT TabAction(VeskCore::ICalloutTab* tab, BSTR action) override;
};

/// Marks objects of the map.
class TJQMapInfoLayerBlock
    : public ExtendedObject<TJQMapControl, VeskCore::IMapInfoLayerBlockProp, VeskCore::IMapInfoLayerBlock> {
public:
    void Terminate() override;

    HRESULT CheckVisible(LONG scale, VeskCore::DeviceType device, VARIANT_BOOL* isVisible) override;
    HRESULT SetFiller(VeskCore::IMapInfoLayerFiller* filler) override;
    HRESULT get_MapInfoController(VeskCore::IMapInfoController** controller) override;
    HRESULT get_VisibleState(VARIANT_BOOL* state) override;
    HRESULT put_VisibleState(VARIANT_BOOL state) override;

    /// Through which the marks are set; there once the block is registered.
    ComPtr<VeskCore::IMapInfoLayerFiller2> Filler;
    /// Opens when a mark is clicked. The program refuses a block without one.
    ComPtr<VeskCore::IMapInfoController> Controller;

protected:
    ~TJQMapInfoLayerBlock() override = default;
};

} // namespace LumoLan
