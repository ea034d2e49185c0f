#include "api/controls/fields/VeskXTPControlEditCOMObject.h"

#include "api/util/ApiCall.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

using namespace VeskCore;

namespace {

class VeskXTPControlEditPersistanceGuard final : public VeskXTPControlPersistanceGuard {
public:
    void Save(const CXTPControl& control) override {
        VeskXTPControlPersistanceGuard::Save(control);
        const auto& field = static_cast<const VeskXTPControlEdit&>(control);
        m_readOnly = field.IsReadOnly();
        m_text = field.GetEditText();
        m_hint = field.GetEditHint();
    }

    void Restore(CXTPControl& control) const override {
        VeskXTPControlPersistanceGuard::Restore(control);
        auto& field = static_cast<VeskXTPControlEdit&>(control);
        field.SetReadOnly(m_readOnly);
        field.SetEditText(m_text);
        field.SetEditHint(m_hint);
    }

private:
    bool m_readOnly = false;
    std::wstring m_text;
    std::wstring m_hint;
};

} // namespace

HRESULT VeskXTPControlEditCOMObject::get_ReadOnly(VARIANT_BOOL* readOnly) {
    return ApiResult(readOnly, [&] { return GetControlAs<VeskXTPControlEdit>()->IsReadOnly(); });
}

HRESULT VeskXTPControlEditCOMObject::put_ReadOnly(VARIANT_BOOL readOnly) {
    return ApiCall([&] {
        ForEachClone(*GetControlAs<VeskXTPControlEdit>(), &CXTPControlEdit::SetReadOnly, readOnly != VARIANT_FALSE);
    });
}

void VeskXTPControlEditCOMObject::SetEditText(const std::wstring& text) {
    const auto field = GetControlAs<VeskXTPControlEdit>();
    ForEachClone(*field, [&](VeskXTPControlEdit& member) {
        if (&member == field.get() || !text.empty() || !member.IsFocused())
            member.SetEditText(text);
    });
}

CXTPControlPtr VeskXTPControlEditCOMObject::CreateXTPControl() {
    const auto field = MakeControl<RibbonControlCloneController<VeskXTPControlEdit>>();
    field->SetEventSink(this);
    return field;
}

std::unique_ptr<VeskXTPControlPersistanceGuard> VeskXTPControlEditCOMObject::NewPersistanceGuard() const {
    return std::make_unique<VeskXTPControlEditPersistanceGuard>();
}

void VeskXTPControlEditCOMObject::ForgetControl(CXTPControl& control) {
    static_cast<VeskXTPControlEdit&>(control).SetEventSink(nullptr);
}

bool VeskXTPControlEditCOMObject::FireKeyDown(UINT key) {
    return IsHandled([&](IStatusFeedback* feedback) { m_events.Fire_OnKeyDown(key, feedback); });
}
