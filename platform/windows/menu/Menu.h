#pragma once

#include "platform/windows/Menus.h"

#include <string>
#include <vector>

namespace Platform {

struct MenuItem {
    UINT flags = 0;
    UINT_PTR id = 0;
    std::wstring label;
    std::wstring shortcut;
    HICON icon = nullptr;

    bool CanBeChosen() const { return !(flags & (MF_SEPARATOR | MF_GRAYED)); }
    HMENU SubMenu() const { return flags & MF_POPUP ? reinterpret_cast<HMENU>(id) : nullptr; }
};

/// A copy; empty for a bad handle.
std::vector<MenuItem> MenuItems(HMENU menu);

} // namespace Platform
