#pragma once

#include "api/controls/combo/VeskXTPControlASComboBox.h"
#include "api/controls/fields/FieldCOMBase.h"

/// The combo box that suggests. A control that it makes after its view has closed belongs to no view.
class VeskXTPControlASComboBoxCOMObject final
    : public ExtendedObject<FieldCOMBase, VeskCore::IVeskControlAutoSuggestionComboBox>,
      private Private::IVeskXTPControlComboBoxInternal {
public:
    explicit VeskXTPControlASComboBoxCOMObject(VeskMessageLoopImitation& loop);
    ~VeskXTPControlASComboBoxCOMObject() override { ReleaseControl(); }

    HRESULT SetAutoSuggestionController(VeskCore::IAutoSuggestionComboBoxController* controller) override;
    HRESULT get_Empty(VARIANT_BOOL* empty) override;
    HRESULT get_CurSel(VARIANT* data) override;
    HRESULT ResetContent() override;

    void Disconnect() override;

private:
    std::shared_ptr<VeskXTPControlASComboBox> GetBox() { return GetControlAs<VeskXTPControlASComboBox>(); }
    std::optional<Variant> GetSelectedData();

    void SetEditText(const std::wstring& text) override;
    CXTPControlPtr CreateXTPControl() override;
    std::unique_ptr<VeskXTPControlPersistanceGuard> NewPersistanceGuard() const override;
    void ForgetControl(CXTPControl& control) override;

    void FireEditChanged() override { m_events.Fire_OnEditChanged(); }
    void FireSelChanged() override;
    void FireDropDownState(bool) override {}
    bool FireKeyDown(UINT key) override;

    std::weak_ptr<VeskMessageLoopImitation> m_loop;
    VeskCore::CProxy_IVeskControlAutoSuggestionComboBoxEvents m_events{*this};
};
