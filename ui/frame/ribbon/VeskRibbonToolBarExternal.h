#pragma once

#include "platform/ribbon/CXTPToolBar.h"
#include "ui/frame/ribbon/VeskXTPControlContainer.h"

/// A tool bar that a plug-in fills. Its owner makes and places the window.
class VeskRibbonToolBarExternal : public CXTPToolBar, public VeskXTPControlContainer {
public:
    explicit VeskRibbonToolBarExternal(BaseViewThreadContext& context)
        : VeskXTPControlContainer(GetControls(), &context) {}
};
