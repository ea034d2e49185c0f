#pragma once

#include "api/idl/Map.h"
#include "api/idl/MapInfo.h"
#include "api/idl/MapInfoLayer.h"
#include "plugins/layers/api/JQCommands.h"

// What the plug-in adds to the map: layers, marks, and tabs of callouts.

namespace LumoLayer {

struct TJQMapVisibility : TMapVisibility {
    /// Here a scale of 0 is held against MinScale like any other.
    bool Check(LONG scale, VeskCore::DeviceType device) const {
        return (MinScale == 0 || scale >= MinScale) && TMapVisibility::Check(device, scale);
    }
};

class TJQMapControl;

struct TJQMapControlSettings {
    TJQMapVisibility Visibility;
    /// The switch in the legend.
    bool VisibleState = true;
    /// The property "hideLegendItem".
    bool LegendInvisible = false;

    /// VisibleState still has its old value.
    std::function<void(TJQMapControl&, bool /*newValue*/)> OnVisibleStateChanged;
    /// Before each drawing; it may change Visibility.
    std::function<void(TJQMapControl&)> OnBeforeCheckVisible;
};

class TJQMapControl : public ExtendedObject<TJQControl, VeskCore::IPropertySet>, public TJQMapControlSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT get_Property(BSTR name, VARIANT* value) override;
    HRESULT put_Property(BSTR name, VARIANT value) override;

protected:
    ~TJQMapControl() override = default;

    HRESULT GetVisibleState(VARIANT_BOOL* state) const;
    HRESULT PutVisibleState(VARIANT_BOOL state);
    HRESULT CheckVisibility(LONG scale, VeskCore::DeviceType device, VARIANT_BOOL* isVisible);
};

struct TJQMapInfoEvents {
    /// The sender is the controller or the block.
    template <class... Parameters>
    using Event = std::function<void(TJQImplementor&, Parameters...)>;

    /// Whether there is something to tell of the object.
    Event<VeskCore::IFeature*, bool&> OnCheck;
    /// In place of the standing text.
    Event<VeskCore::IFeature*, VeskCore::ICalloutTab*> OnFill;
    Event<VeskCore::ICalloutTab*, const std::wstring& /*action*/, bool& /*handled*/> OnAction;
};

struct TJQMapInfoSettings : TJQMapInfoEvents {
    std::wstring DefaultTitle;
    std::wstring DefaultText;
    /// Opens the target of a link that OnAction leaves, as the desktop does.
    bool UseShellActions = false;

    Event<std::wstring&> OnGetTitle;
};

/// Has a tab in the callouts of the map's objects.
class TJQMapInfoController : public ExtendedObject<TJQImplementor, VeskCore::IMapInfoController>,
                             public TJQMapInfoSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override;

    /// E_INVALIDARG without a map, else the program's result.
    HRESULT Register(const ComPtr<VeskCore::IMap>& map);
    void Unregister() { m_controllers.Remove(this); }

    HRESULT Check(VeskCore::IFeature* feature, VARIANT_BOOL* hasTab) override;
    HRESULT get_Title(BSTR* title) override;
    HRESULT Fill(VeskCore::IFeature* feature, VeskCore::ICalloutTab* tab) override;
    HRESULT OnTabAction(VeskCore::ICalloutTab* tab, BSTR action) override;

    /// Of every tab.
    ComPtr<VeskCore::IRasterSet> Images;

protected:
    ~TJQMapInfoController() override = default;

private:
    Registration<VeskCore::IMapInfoControllers, &VeskCore::IMapInfoControllers::AddController,
                 &VeskCore::IMapInfoControllers::RemoveController>
        m_controllers;
};

/// Marks buildings of the map.
class TJQMapInfoLayerBlock
    : public ExtendedObject<TJQMapControl, VeskCore::IMapInfoLayerBlockProp, VeskCore::IMapInfoLayerBlock> {
public:
    void Terminate() override;

    /// The controller's tab opens when a mark is clicked. E_INVALIDARG without a map or a controller, S_FALSE for a map
    /// without buildings, else the program's result.
    HRESULT Register(const ComPtr<VeskCore::IMap>& map, const ComPtr<VeskCore::IMapInfoController>& controller);
    void Unregister();
    /// Marks a building, once the block is registered.
    void AddFeature(const ComPtr<VeskCore::IFeature>& feature);

    HRESULT CheckVisible(LONG scale, VeskCore::DeviceType device, VARIANT_BOOL* isVisible) override;
    HRESULT SetFiller(VeskCore::IMapInfoLayerFiller* filler) override;
    HRESULT get_MapInfoController(VeskCore::IMapInfoController** controller) override;
    HRESULT get_VisibleState(VARIANT_BOOL* state) override { return GetVisibleState(state); }
    HRESULT put_VisibleState(VARIANT_BOOL state) override { return PutVisibleState(state); }

protected:
    ~TJQMapInfoLayerBlock() override = default;

private:
    ComPtr<VeskCore::IMapInfoController> m_controller;
    ComPtr<VeskCore::IMapInfoLayerFiller> m_filler;
    Registration<VeskCore::IMapInfoLayer, &VeskCore::IMapInfoLayer::Register, &VeskCore::IMapInfoLayer::Unregister>
        m_infoLayer;
};

/// A block with a tab of its own, whose title is the block's caption.
class TJQMapInfoLayerBlockEx : public TJQMapInfoLayerBlock, public TJQMapInfoEvents {
public:
    TJQMapInfoLayerBlockEx();

    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT Register(const ComPtr<VeskCore::IMap>& map) { return TJQMapInfoLayerBlock::Register(map, InfoController); }

    /// The tab's HTML when there is no OnFill.
    std::wstring InfoText;

    /// Its UseShellActions and Images hold for the tab; its handlers are the block's.
    const ComPtr<TJQMapInfoController> InfoController = Create<TJQMapInfoController>();

protected:
    ~TJQMapInfoLayerBlockEx() override;
};

} // namespace LumoLayer
