#pragma once

#include "platform/windows/tree/Window.h"

#include <list>

namespace Platform {

/// The window classes that always exist.
std::list<WindowClass> ControlClasses();

WindowClass ButtonClass();
WindowClass ColourPickerClass();
WindowClass ColourSelectorClass();
WindowClass ComboBoxClass();
WindowClass DateTimePickerClass();
WindowClass EditClass();
WindowClass LinkLabelClass();
WindowClass ListBoxClass();
WindowClass ListViewClass();
WindowClass ProgressBarClass();
WindowClass RichEditClass();
WindowClass ScrollBarClass();
WindowClass StaticClass();
WindowClass TabControlClass();
WindowClass ToolBarClass();
WindowClass ToolTipsClass();
WindowClass TreeViewClass();
WindowClass UpDownClass();

} // namespace Platform
