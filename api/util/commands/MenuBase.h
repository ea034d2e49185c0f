#pragma once

#include "api/idl/Menus.h"
#include "platform/objects/Additions.h"
#include "platform/objects/Object.h"
#include "platform/windows/Menus.h"

#include <memory>
#include <vector>

namespace VeskUtil {

class ActionContainer;

struct MenuDeleter {
    void operator()(HMENU menu) const { DestroyMenu(menu); }
};

using UniqueMenu = std::unique_ptr<MenuHandle, MenuDeleter>;

/// The items of a menu object. Each command holds one use of its id in the action container while it is an item.
class MenuBase {
public:
    class IMenuItemBase;

    /// Without a container nothing can be added.
    explicit MenuBase(std::shared_ptr<ActionContainer> container) : m_container(std::move(container)) {}

    /// The command needs IControlAppearance and IControlPlacement. It may be added more than once.
    HRESULT AddControl(IUnknown* control);
    HRESULT RemoveControl(IUnknown* control);
    HRESULT AddSubMenu(BSTR placementCode, BSTR caption, VeskCore::ISubMenu** subMenu);

    /// The available items as they are now, in the order of their placement codes, and of their adding where those are
    /// equal, with a separator between two groups. An item that fails to describe itself is left out. Null when no item
    /// with a group is shown.
    UniqueMenu BuildMenu() const;

protected:
    const std::shared_ptr<ActionContainer>& GetContainer() const { return m_container; }

private:
    std::shared_ptr<ActionContainer> m_container;
    std::vector<std::shared_ptr<IMenuItemBase>> m_items;
};

/// An object with these interfaces, of which one extends IMenu, whose items a MenuBase keeps.
template <class... Interfaces>
class MenuObject : public Object<Interfaces...>, protected MenuBase {
public:
    explicit MenuObject(std::shared_ptr<ActionContainer> container) : MenuBase(std::move(container)) {}

    HRESULT AddControl(IUnknown* control) override {
        const HRESULT added = MenuBase::AddControl(control);
        if (added == S_OK)
            Platform::NoteAddition(*this, control, [this, control] { RemoveControl(control); });
        return added;
    }
    HRESULT RemoveControl(IUnknown* control) override {
        const HRESULT removed = MenuBase::RemoveControl(control);
        if (removed == S_OK)
            Platform::NoteRemoval(*this, control);
        return removed;
    }

    HRESULT AddSubMenu(BSTR placementCode, BSTR caption, VeskCore::ISubMenu** subMenu) override {
        return MenuBase::AddSubMenu(placementCode, caption, subMenu);
    }
};

} // namespace VeskUtil
