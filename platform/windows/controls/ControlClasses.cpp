#include "platform/windows/controls/ControlClasses.h"

namespace Platform {

std::list<WindowClass> ControlClasses() {
    return {ButtonClass(),   EditClass(),      ListBoxClass(), ProgressBarClass(),
            RichEditClass(), ScrollBarClass(), StaticClass(),  ToolTipsClass()};
}

} // namespace Platform
