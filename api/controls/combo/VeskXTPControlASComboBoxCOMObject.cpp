#include "api/controls/combo/VeskXTPControlASComboBoxCOMObject.h"

#include "api/controls/combo/VeskXTPControlComboBoxPersistanceGuard.h"
#include "api/util/ApiCall.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

using namespace VeskCore;

namespace {

class VeskXTPControlASComboBoxPersistanceGuard final : public VeskXTPControlComboBoxPersistanceGuard {
public:
    void Save(const CXTPControl& control) override {
        VeskXTPControlComboBoxPersistanceGuard::Save(control);
        m_controller = static_cast<const VeskXTPControlASComboBox&>(control).GetSuggestionController();
    }

    void Restore(CXTPControl& control) const override {
        VeskXTPControlComboBoxPersistanceGuard::Restore(control);
        if (m_controller)
            static_cast<VeskXTPControlASComboBox&>(control).SetSuggestionController(m_controller);
    }

private:
    ComPtr<IAutoSuggestionComboBoxController> m_controller;
};

} // namespace

VeskXTPControlASComboBoxCOMObject::VeskXTPControlASComboBoxCOMObject(VeskMessageLoopImitation& loop)
    : ExtendedObject<FieldCOMBase, IVeskControlAutoSuggestionComboBox>(VeskControlTypeAutoSuggestionComboBox),
      m_loop(loop.GetWeak()) {}

HRESULT VeskXTPControlASComboBoxCOMObject::SetAutoSuggestionController(IAutoSuggestionComboBoxController* controller) {
    return ApiCall([&] { GetBox()->SetSuggestionController(controller); });
}

HRESULT VeskXTPControlASComboBoxCOMObject::get_Empty(VARIANT_BOOL* empty) {
    return ApiResult(empty, [&] { return GetBox()->GetEditText().empty(); });
}

HRESULT VeskXTPControlASComboBoxCOMObject::get_CurSel(VARIANT* data) {
    return ApiResult(data, [&] { return GetSelectedData(); });
}

HRESULT VeskXTPControlASComboBoxCOMObject::ResetContent() {
    return ApiCall([&] { SetEditText({}); });
}

void VeskXTPControlASComboBoxCOMObject::Disconnect() {
    m_loop.reset();
    XTPControlWrapper::Disconnect();
    DropGuard();
}

std::optional<Variant> VeskXTPControlASComboBoxCOMObject::GetSelectedData() {
    const auto box = GetBox();
    if (box->GetCurSel() == VeskXTPControlComboBox::kNoItem)
        return std::nullopt;
    return box->GetItemData(box->GetCurSel());
}

void VeskXTPControlASComboBoxCOMObject::SetEditText(const std::wstring& text) {
    FieldCOMBase::SetEditText(text);
    GetBox()->FillSuggestions(text);
}

CXTPControlPtr VeskXTPControlASComboBoxCOMObject::CreateXTPControl() {
    const auto box = MakeControl<RibbonControlCloneController<VeskXTPControlASComboBox>>();
    box->SetEventSink(this);
    box->BindToView(m_loop.lock().get());
    return box;
}

std::unique_ptr<VeskXTPControlPersistanceGuard> VeskXTPControlASComboBoxCOMObject::NewPersistanceGuard() const {
    return std::make_unique<VeskXTPControlASComboBoxPersistanceGuard>();
}

void VeskXTPControlASComboBoxCOMObject::ForgetControl(CXTPControl& control) {
    auto& box = static_cast<VeskXTPControlASComboBox&>(control);
    box.SetEventSink(nullptr);
    box.SetSuggestionController(nullptr);
}

void VeskXTPControlASComboBoxCOMObject::FireSelChanged() {
    if (const std::optional<Variant> data = GetSelectedData())
        m_events.Fire_OnSelChanged(*data);
}

bool VeskXTPControlASComboBoxCOMObject::FireKeyDown(UINT key) {
    return IsHandled([&](IStatusFeedback* feedback) { m_events.Fire_OnKeyDown(key, feedback); });
}
