#include "platform/windows/controls/ControlClasses.h"

namespace Platform {

std::list<WindowClass> ControlClasses() {
    return {ButtonClass(),  ColourPickerClass(), ComboBoxClass(),    DateTimePickerClass(), EditClass(),
            ListBoxClass(), ListViewClass(),     ProgressBarClass(), RichEditClass(),       ScrollBarClass(),
            StaticClass(),  ToolTipsClass(),     TreeViewClass(),    UpDownClass()};
}

} // namespace Platform
