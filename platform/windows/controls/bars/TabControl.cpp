#include "platform/windows/TabControl.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"

namespace Platform {
namespace {

constexpr int kPadding = 12;
constexpr int kUnderlineWidth = 2;
constexpr int kNone = -1;

class TabControl final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const auto index = static_cast<int>(wParam);
        switch (message) {
        case TCM_GETITEMCOUNT: return Count();
        case TCM_GETCURSEL: return m_selected;
        case TCM_SETCURSEL: return Select(index);
        case TCM_INSERTITEM: return Insert(index, Pointee<TCITEMW>(lParam));
        case TCM_SETITEM: return Replace(index, Pointee<TCITEMW>(lParam));
        case TCM_GETITEM:
            if (HasTab(index))
                Pointee<TCITEMW>(lParam) = m_tabs[index];
            return HasTab(index);
        case WM_GETDLGCODE: return DLGC_WANTARROWS;
        case WM_GETPARTS: AddParts(PartsOf(lParam)); break;
        case WM_MOUSEMOVE: Show(m_hot, TabAt(PointFromLParam(lParam))); break;
        case WM_MOUSELEAVE: Show(m_hot, kNone); break;
        case WM_LBUTTONDOWN: Choose(TabAt(PointFromLParam(lParam)), true); break;
        case WM_KEYDOWN: OnKey(wParam); break;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    int Count() const { return static_cast<int>(m_tabs.size()); }
    bool HasTab(int index) const { return index >= 0 && index < Count(); }

    /// From that tab on, itself included; kNone when none shows.
    int NextShown(int index, int step) const {
        while (HasTab(index) && m_tabs[index].hidden)
            index += step;
        return HasTab(index) ? index : kNone;
    }

    LRESULT Insert(int index, const TCITEMW& tab) {
        index = std::clamp(index, 0, Count());
        m_tabs.insert(m_tabs.begin() + index, tab);
        m_selected += m_selected >= index ? 1 : 0;
        ShowPage(index, false);
        if (m_selected == kNone && !tab.hidden)
            Select(index);
        Repaint();
        return index;
    }

    bool Replace(int index, const TCITEMW& tab) {
        if (!HasTab(index))
            return false;
        m_tabs[index] = tab;
        if (tab.hidden && index == m_selected)
            m_selected = NextShown(0, 1);
        ShowPage(index, index == m_selected);
        ShowPage(m_selected, true);
        Repaint();
        return true;
    }

    void ShowPage(int index, bool show) const {
        if (HasTab(index) && m_tabs[index].page)
            ShowWindow(m_tabs[index].page, show ? SW_SHOWNA : SW_HIDE);
    }

    bool Select(int index) {
        if (!HasTab(index) || m_tabs[index].hidden)
            return false;
        const int before = std::exchange(m_selected, index);
        if (before != index)
            ShowPage(before, false);
        ShowPage(m_selected, true);
        Repaint();
        return true;
    }

    /// A refusal leaves the focus where it is, so that the user can put right what the owner refuses.
    void Choose(int index, bool takesFocus) {
        if (index == kNone || (index != m_selected && SendNotify(TCN_SELCHANGING)))
            return;
        if (takesFocus)
            SetFocus(m_window);
        if (index != m_selected && Select(index))
            SendNotify(TCN_SELCHANGE);
    }

    void OnKey(WPARAM key) {
        switch (key) {
        case VK_LEFT: return Choose(NextShown(m_selected - 1, -1), false);
        case VK_RIGHT: return Choose(NextShown(m_selected + 1, 1), false);
        case VK_HOME: return Choose(NextShown(0, 1), false);
        case VK_END: return Choose(NextShown(Count() - 1, -1), false);
        }
    }

    /// Empty for a hidden tab.
    RECT TabRect(int index) const {
        RECT rect{0, 0, 0, Client().bottom};
        for (int tab = 0; tab <= index; ++tab) {
            rect.left = rect.right;
            rect.right += m_tabs[tab].hidden ? 0 : TextWidth(m_tabs[tab].text) + 2 * kPadding;
        }
        return rect;
    }

    int TabAt(POINT point) const {
        for (int index = 0; index < Count(); ++index)
            if (const RECT rect = TabRect(index); PtInRect(&rect, point))
                return index;
        return kNone;
    }

    void AddParts(WindowParts& parts) const {
        for (int index = 0; index < Count(); ++index)
            if (!m_tabs[index].hidden)
                parts.push_back({.rect = TabRect(index),
                                 .enabled = IsEnabled(),
                                 .checked = index == m_selected,
                                 .focused = HasFocus() && index == m_selected});
    }

    void Paint(HDC dc, const RECT& client) override {
        const ControlColours colours = GetControlColours();
        PaintBackground(dc, client, WM_CTLCOLORBTN);
        FillSolidRect(dc, {0, client.bottom - 1, client.right, client.bottom}, colours.line);
        for (int index = 0; index < Count(); ++index) {
            if (m_tabs[index].hidden)
                continue;
            RECT rect = TabRect(index);
            const bool selected = index == m_selected;
            if (index == m_hot && !selected && IsEnabled())
                FillSolidRect(dc, {rect.left, rect.top, rect.right, rect.bottom - 1}, colours.hover);
            if (selected)
                FillSolidRect(dc, {rect.left, rect.bottom - kUnderlineWidth, rect.right, rect.bottom},
                              IsEnabled() ? colours.accent : colours.border);
            rect.bottom -= kUnderlineWidth;
            if (selected && HasFocus())
                StrokeFocusRing(dc, Inset(rect, 1));
            PaintText(dc, m_tabs[index].text, rect, kRowText | DT_CENTER,
                      TextColour(selected ? colours.text : colours.mutedText));
        }
    }

    std::vector<TCITEMW> m_tabs;
    int m_selected = kNone;
    int m_hot = kNone;
};

} // namespace

WindowClass TabControlClass() {
    return {WC_TABCONTROL, 0, ControlProcedure<TabControl>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
