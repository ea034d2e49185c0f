#include "api/controls/CreateVeskControlObject.h"

#include "api/controls/combo/VeskXTPControlASComboBoxCOMObject.h"
#include "api/controls/combo/VeskXTPControlComboBoxCOMObject.h"
#include "api/controls/fields/VeskXTPControlEditCOMObject.h"
#include "app/view/DependentCOMObjectList.h"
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

ComPtr<XTPControlWrapper> MakeWrapper(VeskMessageLoopImitation& loop, VeskControlType type) {
    switch (type) {
    case VeskControlTypeLabel: return MakeObject<VeskXTPControlCOMObject<CXTPControlLabelWithSearch>>(type);
    case VeskControlTypeCheckBox: return MakeObject<VeskXTPControlCOMObject<CXTPControlCheckBoxWithSearch>>(type);
    case VeskControlTypeRadioButton: return MakeObject<VeskXTPControlCOMObject<CXTPControlRadioButtonWithSearch>>(type);
    case VeskControlTypeEdit: return MakeObject<VeskXTPControlEditCOMObject>();
    case VeskControlTypeComboBox:
    case VeskControlTypeCustomDrawComboBox: return MakeObject<VeskXTPControlComboBoxCOMObject>(type);
    case VeskControlTypeAutoSuggestionComboBox: return MakeObject<VeskXTPControlASComboBoxCOMObject>(loop);
    }
    throw Tesvil::exception("Invalid or unsupported VeskCore::IVeskControlType value");
}

} // namespace

ComPtr<IVeskControl> CreateVeskControlObject(VeskMessageLoopImitation& loop, DependentCOMObjectList& dependents,
                                             VeskControlType type) {
    const ComPtr<IVeskControl> control = MakeWrapper(loop, type);
    dependents.Add(control.Get());
    return control;
}
