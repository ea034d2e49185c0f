#pragma once

#include "api/controls/combo/VeskXTPControlComboBox.h"
#include "api/controls/fields/FieldCOMBase.h"

/// The plain combo box, and the one that its plug-in may draw.
class VeskXTPControlComboBoxCOMObject final
    : public ExtendedObject<FieldCOMBase, VeskCore::IVeskControlComboBox, VeskCore::ICustomDrawVeskControlComboBox>,
      private Private::IVeskXTPControlComboBoxInternal {
public:
    using ExtendedObject::ExtendedObject;
    ~VeskXTPControlComboBoxCOMObject() override { ReleaseControl(); }

    HRESULT ResetContent() override;
    HRESULT AddString(BSTR text, VARIANT data, LONG* index) override;
    HRESULT InsertString(BSTR text, LONG position, VARIANT data, LONG* index) override;
    HRESULT GetString(LONG index, BSTR* text) override;
    HRESULT GetData(LONG index, VARIANT* data) override;
    HRESULT DeleteString(LONG index) override;
    HRESULT FindStringExact(LONG start, BSTR text, LONG* index) override;
    HRESULT FindString(LONG start, BSTR text, LONG* index) override;
    HRESULT get_Count(LONG* count) override;
    HRESULT put_ComboBoxStyle(VeskCore::ComboBoxStyle style) override;
    HRESULT get_ComboBoxStyle(VeskCore::ComboBoxStyle* style) override;
    HRESULT put_DropDownWidth(LONG width) override;
    HRESULT get_DropDownWidth(LONG* width) override;
    HRESULT put_CurSel(LONG index) override;
    HRESULT get_CurSel(LONG* index) override;
    HRESULT put_TopIndex(LONG index) override;
    HRESULT get_TopIndex(LONG* index) override;
    HRESULT DropDown(VARIANT_BOOL* opened) override;
    HRESULT CloseUp(VARIANT_BOOL* closed) override;
    HRESULT get_DroppedDown(VARIANT_BOOL* open) override;
    HRESULT get_DropDownCount(LONG* count) override;
    HRESULT put_DropDownCount(LONG count) override;

    HRESULT SetListBoxItemDrawer(VeskCore::IListBoxItemDrawer* drawer) override;
    HRESULT SetEditAreaDrawer(VeskCore::IEditAreaDrawer* drawer) override;
    HRESULT get_ItemHeight(LONG* height) override;
    HRESULT put_ItemHeight(LONG height) override;

private:
    std::shared_ptr<VeskXTPControlComboBox> GetBox() { return GetControlAs<VeskXTPControlComboBox>(); }

    bool Offers(const IID& iid) const override;
    CXTPControlPtr CreateXTPControl() override;
    std::unique_ptr<VeskXTPControlPersistanceGuard> NewPersistanceGuard() const override;
    void ForgetControl(CXTPControl& control) override;

    void FireEditChanged() override { m_events.Fire_OnEditChanged(); }
    void FireSelChanged() override { m_events.Fire_OnSelChanged(); }
    void FireDropDownState(bool opened) override;
    bool FireKeyDown(UINT key) override;

    VeskCore::CProxy_IVeskControlComboBoxEvents m_events{*this};
};
