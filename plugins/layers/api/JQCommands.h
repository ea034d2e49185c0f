#pragma once

#include "api/idl/Commands.h"
#include "api/idl/Directory.h"
#include "api/idl/Menus.h"
#include "plugins/layers/api/JQRasters.h"

// Commands, menus and the page of the side column.

namespace LumoLayer {

class TJQControl;

struct TJQControlSettings {
    std::wstring Tag;
    std::wstring Caption;
    std::wstring Description;
    TJQRaster Raster;
    std::wstring PlaceCode;
    bool Visible = true;
    /// The plug-in's own.
    LONG Code = 0;

    std::function<void(TJQControl&, std::wstring&)> OnGetPlacement;
};

/// An empty caption or description is given to the program as one U+0000.
class TJQControl : public ExtendedObject<TJQImplementor, VeskCore::IChildControl, VeskCore::IControlState,
                                         VeskCore::IControlPlacement, VeskCore::IControlAppearance>,
                   public TJQControlSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override;

    HRESULT InitRaster(const ComPtr<VeskCore::IVeskObjectFactory>& factory) { return Raster.Initialize(factory); }

    HRESULT get_ParentControl(IUnknown** parent) override;
    HRESULT get_Available(VARIANT_BOOL* available) override;
    HRESULT get_PlacementCode(BSTR* code) override;
    HRESULT get_Tag(BSTR* tag) override;
    HRESULT get_Caption(BSTR* caption) override;
    HRESULT get_Description(BSTR* description) override;
    HRESULT get_Icon(IUnknown** icon) override;

    ComPtr<TJQControl> ParentControl;

protected:
    ~TJQControl() override = default;
};

class TJQCommand;

struct TJQCommandSettings {
    /// The key in bits 0 to 15, the flags of an ACCEL in bits 16 to 23; 0 for none.
    LONG Accelerator = 0;
    /// The property "Vesk.ButtonStyle", a VeskControlStyle. The program can't change it.
    LONG BtnStyle = 0;
    bool Checked = false;
    bool Enabled = true;

    std::function<void(TJQCommand&)> OnClick;
    std::function<void(TJQCommand&, bool&)> OnGetChecked;
    std::function<void(TJQCommand&, bool&)> OnGetEnabled;
};

class TJQCommand : public ExtendedObject<TJQControl, VeskCore::IPropertySet, VeskCore::ICommandState,
                                         VeskCore::ICommandAccelerator, VeskCore::ICommandAction>,
                   public TJQCommandSettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT get_Property(BSTR name, VARIANT* value) override;
    HRESULT put_Property(BSTR, VARIANT) override { return S_FALSE; }
    HRESULT get_Available(VARIANT_BOOL* available) override { return TJQControl::get_Available(available); }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override;
    HRESULT get_Checked(VARIANT_BOOL* checked) override;
    HRESULT get_Accelerator(LONG* accelerator) override;
    HRESULT OnCommand() override;

protected:
    ~TJQCommand() override = default;
};

struct TJQMenuItem;

/// A menu or submenu of the plug-in's, to be added to one of the program's.
class TJQMenu {
public:
    /// A submenu whose command is not visible is left out; the program itself hides other commands. E_INVALIDARG
    /// without a menu.
    HRESULT AddToMenu(const ComPtr<VeskCore::IMenu>& menu) const;

    // Each is applied to all commands, those of the submenus too.
    void InitRasters(const ComPtr<VeskCore::IVeskObjectFactory>& factory) const;
    void TerminateAll() const;
    void ClearAllEvents() const;

    std::vector<TJQMenuItem> Items;
};

struct TJQMenuItem {
    ComPtr<TJQCommand> Command = Create<TJQCommand>();
    /// With any items the command only names them.
    TJQMenu SubMenu;
};

/// A page of the side column.
class TJQCustomPage : public ExtendedObject<TJQControl, VeskCore::ICustomPage> {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override;

    /// E_INVALIDARG without a collection, else the program's result.
    HRESULT Register(const ComPtr<VeskCore::ICustomPageCollection>& collection);
    /// Whatever Removable says.
    void Unregister();
    /// Shows the page, once it is registered.
    void Activate();

    HRESULT get_CanRemove(VARIANT_BOOL* canRemove) override;
    HRESULT get_Control(IUnknown** control) override;

    bool Removable = false;
    /// The answer is an ICustomPageControl.
    std::function<void(TJQCustomPage&, ComPtr<IUnknown>&)> OnGetControl;

protected:
    ~TJQCustomPage() override = default;

private:
    Registration<VeskCore::ICustomPageCollection, &VeskCore::ICustomPageCollection::AddPage,
                 &VeskCore::ICustomPageCollection::RemovePage>
        m_collection;
};

} // namespace LumoLayer
