#pragma once

#include "api/idl/Commands.h"
#include "platform/objects/ComPtr.h"
#include "platform/ribbon/CXTPPopupBar.h"

namespace XTPExt {
class VeskCommandBars;
}

/// A drop-down, or a menu that pops up on its own, with the commands of a command popup. They are read anew each time
/// it opens.
class VeskControlPopupWrapper : public CXTPPopupBar {
public:
    VeskControlPopupWrapper(XTPExt::VeskCommandBars& commandBars, VeskCore::ICommandPopup* popup);

protected:
    void OnBeforePopup() override;

private:
    ComPtr<VeskCore::ICommandPopup> m_popup;
    /// Keeps the items' ids valid until the chosen one has run.
    ComPtr<IUnknown> m_shownMenu;
};
