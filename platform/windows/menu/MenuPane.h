#pragma once

#include "platform/windows/WindowObject.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/menu/Menu.h"

namespace Platform {

/// The window of one open menu or sub-menu. It only shows; TrackPopupMenu's loop tells it what is selected.
/// A menu that is higher than the screen scrolls, and keeps its selection in sight.
class MenuPane final : public WindowObject {
public:
    static constexpr int kNone = -1;

    explicit MenuPane(std::vector<MenuItem> items);

    /// Shows the pane to the right of `beside`, from its top down; or on the other side when there is no room.
    /// TPM_RIGHTALIGN and TPM_BOTTOMALIGN prefer the other sides.
    void Open(HWND owner, const RECT& beside, UINT flags);

    bool Contains(POINT screenPoint) const;

    /// kNone unless an item that can be chosen is there.
    int ItemAt(POINT screenPoint) const;

    int Selection() const { return m_selection; }
    const MenuItem* SelectedItem() const { return m_selection == kNone ? nullptr : &m_items[m_selection]; }
    void Select(int index);

    /// Selects the next (1) or previous (-1) item that can be chosen, going round.
    void StepSelection(int direction);

    void ScrollBy(int distance);

    /// Those that can be chosen and whose mnemonic, or else first letter, a WM_KEYDOWN or WM_CHAR names.
    std::vector<int> ItemsWithLetter(UINT message, WPARAM code) const;

    /// What the selected item's sub-menu opens beside.
    RECT SubMenuAnchor() const;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void AddParts(WindowParts& parts) const;
    void Paint();
    void PaintItem(HDC dc, int index) const;
    void PaintScrollSign(HDC dc, int top, Direction direction) const;
    RECT ItemRect(int index) const;
    int ScrollRange() const;
    void ScrollTo(int offset);

    std::vector<MenuItem> m_items;
    std::vector<int> m_tops; ///< Of each item, and of the end.
    SIZE m_size{};
    int m_scroll = 0;
    int m_selection = kNone;
};

} // namespace Platform
