#pragma once

#include "platform/windows/tree/Window.h"

#include <list>

namespace Platform {

/// The window classes that always exist.
std::list<WindowClass> ControlClasses();

WindowClass ButtonClass();
WindowClass ColourPickerClass();
WindowClass ComboBoxClass();
WindowClass DateTimePickerClass();
WindowClass EditClass();
WindowClass ListBoxClass();
WindowClass ListViewClass();
WindowClass ProgressBarClass();
WindowClass RichEditClass();
WindowClass ScrollBarClass();
WindowClass StaticClass();
WindowClass ToolTipsClass();
WindowClass TreeViewClass();
WindowClass UpDownClass();

} // namespace Platform
