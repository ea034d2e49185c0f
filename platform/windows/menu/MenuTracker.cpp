#include "platform/system/Errors.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/menu/MenuMetrics.h"
#include "platform/windows/menu/MenuPane.h"
#include "platform/windows/tree/Focus.h"

using namespace Platform;

namespace {

constexpr int kRowsPerNotch = 3;

/// An open menu, with the chain of its open sub-menus.
class MenuTracker {
public:
    MenuTracker(HMENU menu, HWND owner, const RECT& beside, UINT flags) : m_owner(owner) {
        OpenPane(menu, owner, beside, flags);
    }

    ~MenuTracker() { KeepPanes(0); }

    std::optional<UINT_PTR> Run() {
        const HWND root = m_panes.front()->Handle();
        if (!root)
            return std::nullopt;
        SetCapture(root);
        SetCursor(LoadCursorW(nullptr, IDC_ARROW));
        GrabPointer(root);
        WaitInLoop({.goesOn = [&] { return !m_ended && GetCapture() == root; },
                    .handle = [&](const MSG& message) { return Handle(message); },
                    .owner = m_owner,
                    .onHeldUp = [&] { KeepPanes(0); }});
        return m_chosen;
    }

private:
    void OpenPane(HMENU menu, HWND owner, const RECT& beside, UINT flags) {
        m_panes.push_back(std::make_unique<MenuPane>(MenuItems(menu)));
        m_panes.back()->Open(owner, beside, flags);
    }

    void KeepPanes(std::size_t count) {
        while (m_panes.size() > count)
            m_panes.pop_back();
    }

    /// False when the innermost pane's selection has none.
    bool OpenSubMenu() {
        const MenuPane& pane = *m_panes.back();
        const HMENU subMenu = pane.SelectedItem() ? pane.SelectedItem()->SubMenu() : nullptr;
        if (subMenu)
            OpenPane(subMenu, pane.Handle(), pane.SubMenuAnchor(), 0);
        return subMenu != nullptr;
    }

    void Choose(const MenuPane& pane) {
        const MenuItem* item = pane.SelectedItem();
        if (!item || item->SubMenu())
            return;
        m_chosen = item->id;
        m_ended = true;
    }

    /// All input is the menu's.
    bool Handle(const MSG& message) {
        if (message.message == WM_MOUSEWHEEL)
            m_panes.back()->ScrollBy(-GET_WHEEL_DELTA_WPARAM(message.wParam) * kRowsPerNotch *
                                     MenuMetrics::kMenuRowHeight / WHEEL_DELTA);
        else if (message.message == WM_SWIPE)
            OnSwipe(message);
        else if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST)
            OnMouse(message.message, message.pt);
        else if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN)
            OnKey(message.wParam);
        else if (message.message == WM_CHAR)
            OnLetter(WM_CHAR, message.wParam);
        else
            return message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
        return true;
    }

    /// Null outside all panes.
    MenuPane* Hover(POINT point) {
        std::size_t count = m_panes.size();
        while (count > 0 && !m_panes[count - 1]->Contains(point))
            --count;
        if (count == 0) {
            m_panes.back()->Select(MenuPane::kNone);
            return nullptr;
        }
        MenuPane& pane = *m_panes[count - 1];
        if (pane.ItemAt(point) != pane.Selection()) {
            KeepPanes(count);
            pane.Select(pane.ItemAt(point));
        }
        if (count == m_panes.size())
            OpenSubMenu();
        return &pane;
    }

    void OnMouse(UINT message, POINT point) {
        const bool pressed = message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN;
        const MenuPane* pane = Hover(point);
        if (!pane)
            m_ended = pressed;
        else if (message == WM_LBUTTONUP || message == WM_RBUTTONUP)
            Choose(*pane);
    }

    /// A finger that comes down beside the menu closes it, as a press does.
    void OnSwipe(const MSG& swipe) {
        const auto contains = [start = PointFromLParam(swipe.lParam)](const auto& pane) {
            return pane->Contains(start);
        };
        m_ended = (swipe.wParam & MK_LBUTTON) && std::ranges::none_of(m_panes, contains);
        m_panes.back()->ScrollBy(-GET_WHEEL_DELTA_WPARAM(swipe.wParam));
    }

    void OnKey(WPARAM key) {
        MenuPane& pane = *m_panes.back();
        if (key == VK_HOME || key == VK_END)
            pane.Select(MenuPane::kNone);
        if (key == VK_DOWN || key == VK_UP || key == VK_HOME || key == VK_END)
            pane.StepSelection(key == VK_DOWN || key == VK_HOME ? 1 : -1);
        else if (key == VK_RETURN || key == VK_RIGHT)
            Enter(key == VK_RETURN);
        else if ((key == VK_LEFT || key == VK_ESCAPE) && m_panes.size() > 1)
            m_panes.pop_back();
        else if (key == VK_ESCAPE || key == VK_MENU || key == VK_F10)
            m_ended = true;
        else
            OnLetter(WM_KEYDOWN, key);
    }

    /// Goes into the selected sub-menu; any other item may be chosen.
    void Enter(bool chooses) {
        if (OpenSubMenu())
            m_panes.back()->StepSelection(1);
        else if (chooses)
            Choose(*m_panes.back());
    }

    /// A letter that several items have only steps through them.
    void OnLetter(UINT message, WPARAM code) {
        MenuPane& pane = *m_panes.back();
        const std::vector<int> items = pane.ItemsWithLetter(message, code);
        if (items.empty())
            return;
        const auto next = std::ranges::upper_bound(items, pane.Selection());
        pane.Select(next == items.end() ? items.front() : *next);
        if (items.size() == 1)
            Enter(true);
    }

    const HWND m_owner;
    std::vector<std::unique_ptr<MenuPane>> m_panes;
    bool m_ended = false;
    std::optional<UINT_PTR> m_chosen;
};

} // namespace

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT*) {
    return TrackPopupMenuEx(menu, flags, x, y, owner, nullptr);
}

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* parameters) {
    if (GetWindowThreadProcessId(owner, nullptr) != GetCurrentThreadId())
        return Fail(ERROR_INVALID_WINDOW_HANDLE);
    if (MenuItems(menu).empty())
        return Fail(ERROR_INVALID_PARAMETER);

    // A pane runs down from the top of this, or else up from its bottom.
    RECT beside{x, y, x, y};
    if (parameters && !IsRectEmpty(&parameters->rcExclude)) {
        beside.top = std::max(y, parameters->rcExclude.bottom);
        beside.bottom = std::min(y, parameters->rcExclude.top);
    }

    const std::optional<UINT_PTR> chosen = MenuTracker(menu, owner, beside, flags).Run();
    if (flags & TPM_RETURNCMD)
        return static_cast<BOOL>(chosen.value_or(0));
    if (chosen && !(flags & TPM_NONOTIFY))
        PostMessageW(owner, WM_COMMAND, LOWORD(*chosen), 0);
    return TRUE;
}
