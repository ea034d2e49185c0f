#include "api/controls/CreateVeskControlObject.h"

#include "api/controls/combo/VeskXTPControlASComboBoxCOMObject.h"
#include "api/controls/combo/VeskXTPControlComboBoxCOMObject.h"
#include "api/controls/fields/VeskXTPControlEditCOMObject.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"

using namespace VeskCore;

namespace {

using CXTPControlLabelWithSearch = ControlWithSearch<CXTPControlLabel>;
using CXTPControlCheckBoxWithSearch = ControlWithSearch<CXTPControlCheckBox>;
using CXTPControlRadioButtonWithSearch = ControlWithSearch<CXTPControlRadioButton>;

/// A control that is nothing but its look.
template <class Control>
class VeskXTPControlCOMObject final : public XTPControlWrapper {
public:
    using XTPControlWrapper::XTPControlWrapper;

private:
    CXTPControlPtr CreateXTPControl() override { return MakeControl<Control>(); }
};

ComPtr<XTPControlWrapper> MakeWrapper(BaseViewThreadContext& context, VeskControlType type) {
    switch (type) {
    case VeskControlTypeLabel: return MakeObject<VeskXTPControlCOMObject<CXTPControlLabelWithSearch>>(type);
    case VeskControlTypeCheckBox: return MakeObject<VeskXTPControlCOMObject<CXTPControlCheckBoxWithSearch>>(type);
    case VeskControlTypeRadioButton: return MakeObject<VeskXTPControlCOMObject<CXTPControlRadioButtonWithSearch>>(type);
    case VeskControlTypeEdit: return MakeObject<VeskXTPControlEditCOMObject>();
    case VeskControlTypeComboBox:
    case VeskControlTypeCustomDrawComboBox: return MakeObject<VeskXTPControlComboBoxCOMObject>(type);
    case VeskControlTypeAutoSuggestionComboBox:
        return MakeObject<VeskXTPControlASComboBoxCOMObject>(context.GetMessageLoopImitation());
    }
    throw Tesvil::exception("Invalid or unsupported VeskCore::IVeskControlType value");
}

} // namespace

ComPtr<IVeskControl> CreateVeskControlObject(BaseViewThreadContext& context, VeskControlType type) {
    const ComPtr<IVeskControl> control = MakeWrapper(context, type);
    context.GetDependentObjects(true)->Add(control.Get());
    return control;
}
