#include "ui/frame/commands/VeskControlPopupWrapper.h"

#include "api/util/ApiCall.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "ui/frame/commands/VeskCommandBars.h"

using namespace VeskCore;

VeskControlPopupWrapper::VeskControlPopupWrapper(XTPExt::VeskCommandBars& commandBars, ICommandPopup* popup)
    : CXTPPopupBar(&commandBars), m_popup(popup) {}

void VeskControlPopupWrapper::OnBeforePopup() {
    GetControls().RemoveAll();
    m_shownMenu = Ask(m_popup, &ICommandPopup::get_PopupControl);
    const auto source = m_shownMenu.As<Private::IPopupMenuInternal>();
    if (const VeskUtil::UniqueMenu menu = source ? source->BuildMenu() : nullptr)
        LoadMenu(menu.get());
}
