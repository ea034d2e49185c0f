#pragma once

#include "ui/frame/ribbon/VeskXTPControlContainer.h"

namespace XTPExt {
class VeskCommandBars;
}

/// Gives a control a command's tag, caption, description, shortcut text and "Vesk.ButtonStyle". Throws when one of the
/// command's getters fails.
void DescribeCommand(CXTPControl& control, IUnknown* command);

/// A command object as a button, or with ICommandPopup as a button with a drop-down. The command is in the view's
/// action container as long as the item lives.
class ItemCommandButton : public VeskXTPControlContainer::Item {
public:
    /// It can be run, or has a drop-down.
    static bool IsCommand(IUnknown* object);

    /// `control` is for those who need a class of their own: a CXTPControlPopup if the command has a drop-down.
    ItemCommandButton(XTPExt::VeskCommandBars& commandBars, IUnknown* command, CXTPControlPtr control = nullptr);
    ~ItemCommandButton() override;

private:
    std::weak_ptr<XTPExt::VeskCommandBars> m_commandBars;
    WORD m_actionId;
};
