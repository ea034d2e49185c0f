#pragma once

#include "api/util/commands/MenuBase.h"

namespace Private {

struct IPopupMenuInternal : IUnknown {
    static constexpr IID kIid{0x6F1D3B52, 0x8A47, 0x4C0E, {0x9B, 0x63, 0x2E, 0x75, 0xD4, 0x1A, 0xC8, 0x90}};

    /// For a popup bar that shows the items itself; their ids are those of the view's action container.
    virtual VeskUtil::UniqueMenu BuildMenu() const = 0;
};

} // namespace Private

/// A pop-up menu of a view.
class VeskCOMPopupMenu final : public VeskUtil::MenuObject<VeskCore::IPopupMenu, Private::IPopupMenuInternal> {
public:
    using MenuObject::MenuObject;

    static ComPtr<VeskCore::IPopupMenu> Create(VeskUtil::ActionContainer& container);

    /// Makes `context`, or an empty one, the view's current context, and stays until the menu is closed. The chosen
    /// command runs afterwards, from the message loop and in that context. S_FALSE when there is nothing to show.
    HRESULT Show(VeskCore::IDevPoint* position, VeskCore::IContextBase* context, VeskCore::IDevRect* excluded) override;

    VeskUtil::UniqueMenu BuildMenu() const override { return MenuBase::BuildMenu(); }
};
