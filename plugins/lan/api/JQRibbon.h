#pragma once

#include "api/idl/Commands.h"
#include "api/idl/MapPlugins.h"
#include "api/idl/Menus.h"
#include "api/idl/Ribbon.h"
#include "plugins/lan/api/JQCommon.h"

// Commands and the places for them.

namespace LumoLan {

class TJQControlSet : public TJQWrapper {
public:
    explicit TJQControlSet(ComPtr<VeskCore::IControlSet> set) : ControlSet(std::move(set)) {}
    ComPtr<IUnknown> GetUnk() const override { return ControlSet; }

    void AppendControl(IUnknown* control) { Tell(ControlSet, &VeskCore::IControlSet::AddControl, control); }
    void RemoveControl(IUnknown* control) { Tell(ControlSet, &VeskCore::IControlSet::RemoveControl, control); }

    const ComPtr<VeskCore::IControlSet> ControlSet;
};

class TJQAcceleratorTable : public TJQControlSet {
public:
    explicit TJQAcceleratorTable(const ComPtr<VeskCore::IAcceleratorTable>& table)
        : TJQControlSet(table), Table(table) {}

    const ComPtr<VeskCore::IAcceleratorTable> Table;
};

class TJQLegend : public TJQWrapper {
public:
    explicit TJQLegend(ComPtr<VeskCore::ILegend> legend) : Legend(std::move(legend)) {}
    ComPtr<IUnknown> GetUnk() const override { return Legend; }

    void AppendItem(VeskCore::ILegendItem* item) { Tell(Legend, &VeskCore::ILegend::AddElement, item); }
    void RemoveItem(VeskCore::ILegendItem* item) { Tell(Legend, &VeskCore::ILegend::RemoveElement, item); }

    const ComPtr<VeskCore::ILegend> Legend;
};

class TJQRibbonBar : public TJQWrapper {
public:
    explicit TJQRibbonBar(ComPtr<VeskCore::IRibbonBar> bar) : Bar(std::move(bar)) {}
    ComPtr<IUnknown> GetUnk() const override { return Bar; }

    ComPtr<VeskCore::IRibbonTab> FindTab(std::wstring_view tag) const {
        return Ask(Bar, &VeskCore::IRibbonBar::get_Tab, tag);
    }
    ComPtr<VeskCore::IRibbonTab> CreateTab(std::wstring_view tag, std::wstring_view caption,
                                           std::wstring_view placement) {
        return Ask(Bar, &VeskCore::IRibbonBar::CreateTab, tag, placement, caption);
    }

    const ComPtr<VeskCore::IRibbonBar> Bar;
};

struct TJQControlSettings {
    std::wstring Tag;
    std::wstring Caption;
    std::wstring Desc;
    std::wstring Placement;
    /// A raster or a bag of them.
    ComPtr<IUnknown> Icon;
    bool Available = true;
    /// The property "Vesk.ButtonStyle", a VeskControlStyle.
    LONG Style = 3;
    /// The property "Vesk.HelpPage" of a directory.
    std::wstring HelpPage;
};

/// An empty text is given to the program as one U+0000, and stays so.
class TJQControl : public ExtendedObject<TJQImplementor, VeskCore::IPropertySet, VeskCore::IControlState,
                                         VeskCore::IControlPlacement, VeskCore::IControlAppearance>,
                   public TJQControlSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void Terminate() override { Icon = nullptr; }

    HRESULT get_Property(BSTR name, VARIANT* value) override;
    HRESULT put_Property(BSTR name, VARIANT value) override;
    HRESULT get_Available(VARIANT_BOOL* available) override;
    HRESULT get_PlacementCode(BSTR* code) override;
    HRESULT get_Tag(BSTR* tag) override;
    HRESULT get_Caption(BSTR* caption) override;
    HRESULT get_Description(BSTR* description) override;
    HRESULT get_Icon(IUnknown** icon) override;

protected:
    ~TJQControl() override = default;
};

class TJQChildControl : public ExtendedObject<TJQControl, VeskCore::IChildControl> {
public:
    void Assign(const TJQImplementor& source) override;
    void Terminate() override;

    HRESULT get_ParentControl(IUnknown** parent) override;

    ComPtr<IUnknown> Parent;

protected:
    ~TJQChildControl() override = default;
};

class TJQCommand;

struct TJQCommandSettings {
    bool Enabled = true;
    bool Checked = false;
    bool QuickAccessEnabled = false;
    /// The key in bits 0 to 15, the flags of an ACCEL in bits 16 to 23; 0 for none.
    LONG Accelerator = 0;
    /// Only a command that has one drops something down.
    ComPtr<IUnknown> PopupControl;

    std::function<void(TJQCommand&)> OnClick;
};

class TJQCommand
    : public ExtendedObject<TJQControl, VeskCore::ICommandQuickAccessOptions, VeskCore::ICommandPopup,
                            VeskCore::ICommandAccelerator, VeskCore::ICommandState, VeskCore::ICommandAction>,
      public TJQCommandSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override;

    HRESULT IsQuickAccessEnabled(VARIANT_BOOL* enabled) override;
    HRESULT get_PopupControl(IUnknown** control) override;
    HRESULT get_Accelerator(LONG* accelerator) override;
    HRESULT get_Available(VARIANT_BOOL* available) override { return TJQControl::get_Available(available); }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override;
    HRESULT get_Checked(VARIANT_BOOL* checked) override;
    HRESULT OnCommand() override;

protected:
    ~TJQCommand() override = default;
    bool Offers(const IID& iid) const override { return iid != VeskCore::ICommandPopup::kIid || PopupControl; }
};

} // namespace LumoLan
