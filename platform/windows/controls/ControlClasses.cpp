#include "platform/windows/controls/ControlClasses.h"

namespace Platform {

std::list<WindowClass> ControlClasses() {
    return {ButtonClass(),   ColourPickerClass(), ColourSelectorClass(), ComboBoxClass(),   DateTimePickerClass(),
            EditClass(),     LinkLabelClass(),    ListBoxClass(),        ListViewClass(),   ProgressBarClass(),
            RichEditClass(), ScrollBarClass(),    StaticClass(),         TabControlClass(), ToolBarClass(),
            ToolTipsClass(), TreeViewClass(),     UpDownClass()};
}

} // namespace Platform
