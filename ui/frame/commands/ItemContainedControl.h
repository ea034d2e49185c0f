#pragma once

#include "ui/frame/commands/IVeskXTPControlInternal.h"
#include "ui/frame/commands/ItemCommandButton.h"

/// An object that is shown as the IVeskControl which it contains. Caption, icon, state and command are the object's,
/// as for a button. The control ends with the item, and so do its copies on the quick access bar.
class VeskXTPControlContainer::ItemContainedControl final : public ItemCommandButton {
public:
    /// Null for an object that contains nothing. Throws Tesvil::exception "invalid control" when what it contains is no
    /// control of the program's or has a place already, and _com_error when the object fails.
    static std::shared_ptr<Item> Make(XTPExt::VeskCommandBars& commandBars, IUnknown* object);

    ItemContainedControl(XTPExt::VeskCommandBars& commandBars, IUnknown* object,
                         ComPtr<Private::IVeskXTPControlInternal> contained);
    ~ItemContainedControl() override;

private:
    ComPtr<Private::IVeskXTPControlInternal> m_contained;
};
