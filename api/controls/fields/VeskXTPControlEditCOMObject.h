#pragma once

#include "api/controls/fields/FieldCOMBase.h"
#include "api/controls/fields/VeskXTPControlEdit.h"

class VeskXTPControlEditCOMObject final : public ExtendedObject<FieldCOMBase, VeskCore::IVeskControlEdit>,
                                          private Private::IVeskXTPControlEditInternal {
public:
    VeskXTPControlEditCOMObject()
        : ExtendedObject<FieldCOMBase, VeskCore::IVeskControlEdit>(VeskCore::VeskControlTypeEdit) {}
    ~VeskXTPControlEditCOMObject() override { ReleaseControl(); }

    HRESULT get_ReadOnly(VARIANT_BOOL* readOnly) override;
    HRESULT put_ReadOnly(VARIANT_BOOL readOnly) override;

private:
    /// An empty text spares a copy in which the user is typing.
    void SetEditText(const std::wstring& text) override;

    CXTPControlPtr CreateXTPControl() override;
    std::unique_ptr<VeskXTPControlPersistanceGuard> NewPersistanceGuard() const override;
    void ForgetControl(CXTPControl& control) override;

    void FireEditChanged() override { m_events.Fire_OnEditChanged(); }
    bool FireKeyDown(UINT key) override;

    VeskCore::CProxy_IVeskControlEditEvents m_events{*this};
};
