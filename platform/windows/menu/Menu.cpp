#include "platform/windows/menu/Menu.h"

#include "platform/system/Handles.h"

#include <mutex>

using namespace Platform;

namespace {

struct Menu final : KernelObject {
    std::mutex mutex;
    std::vector<MenuItem> items;
};

} // namespace

std::vector<MenuItem> Platform::MenuItems(HMENU handle) {
    const auto menu = FromHandle<Menu>(handle);
    if (!menu)
        return {};
    const std::lock_guard lock(menu->mutex);
    return menu->items;
}

HMENU CreatePopupMenu() {
    return static_cast<HMENU>(OpenHandle(std::make_shared<Menu>()));
}

BOOL DestroyMenu(HMENU menu) {
    const std::vector<MenuItem> items = MenuItems(menu);
    if (!FromHandle<Menu>(menu) || !CloseHandle(menu))
        return FALSE;
    for (const MenuItem& item : items)
        if (item.SubMenu())
            DestroyMenu(item.SubMenu());
    return TRUE;
}

BOOL AppendMenuW(HMENU handle, UINT flags, UINT_PTR id, const wchar_t* text, HICON icon) {
    const auto menu = FromHandle<Menu>(handle);
    if (!menu)
        return FALSE;
    const std::wstring whole = text ? text : L"";
    const std::size_t tab = whole.find(L'\t');
    const std::lock_guard lock(menu->mutex);
    menu->items.push_back({flags, id, whole.substr(0, tab), tab == whole.npos ? L"" : whole.substr(tab + 1), icon});
    return TRUE;
}
