#pragma once

#include "platform/ribbon/CXTPControl.h"

// Classes of controls that can be made by their name. For the thread of the bars.

/// A name that is registered again takes the new function.
void RegisterControlClass(const std::wstring& name, CXTPControlPtr (*make)());

template <class Control>
void RegisterControlClass(const std::wstring& name) {
    RegisterControlClass(name, []() -> CXTPControlPtr { return MakeControl<Control>(); });
}

/// Null for an unknown name.
CXTPControlPtr MakeControlOfClass(const std::wstring& name);
