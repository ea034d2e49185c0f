#pragma once

#include "api/idl/Menus.h"
#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

namespace jqMap {
class JQCallout;
}

/// An item for each tab that the callout has now, with the active one checked. The items may outlive the callout, and
/// then answer E_FAIL.
ComPtr<VeskCore::IPopupMenu> BuildCalloutTabMenu(BaseViewThreadContext& context, jqMap::JQCallout& callout);

/// That menu, for one opening.
class VeskCalloutPopupMenu {
public:
    VeskCalloutPopupMenu(BaseViewThreadContext& context, jqMap::JQCallout& callout)
        : m_callout(callout), m_items(BuildCalloutTabMenu(context, callout)) {}

    /// In screen coordinates. Returns when the menu has closed, and the callout may be gone by then. The chosen tab
    /// becomes active afterwards, from the message loop.
    void Show(int x, int y, const RECT& excluded);

private:
    jqMap::JQCallout& m_callout;
    ComPtr<VeskCore::IPopupMenu> m_items;
};
