#pragma once

#include "platform/windows/TreeView.h"
#include "platform/windows/WindowObject.h"

#include <cstdint>
#include <functional>
#include <string>

class VeskPaintManager;

/// Tells a VeskCustomTreeCtrl what its items are, and hears what the user does with them.
class IVeskCustomTreeDrawConfigurator {
public:
    /// True when it has set the cursor.
    virtual bool SetCursorForItem(HTREEITEM item) = 0;
    /// Only a lower-case text can match letters.
    virtual std::wstring GetHighlightText() const = 0;
    virtual void SetHighlightText(std::wstring text) = 0;
    virtual VeskPaintManager& GetPaintManager() const = 0;

    virtual bool IsTopLevelRubric(HTREEITEM item) const = 0;
    virtual bool IsLeafRubric(HTREEITEM item) const = 0;
    virtual bool IsKeywordLine(HTREEITEM item) const = 0;
    virtual bool DrawsBranchLines(HTREEITEM item) const = 0;
    virtual bool IsHighlightable(HTREEITEM item) const = 0;
    virtual bool IsEnabled(HTREEITEM item) const = 0;
    /// Whether two data words of items mean the same rubric.
    virtual bool ItemDataMatches(std::uint32_t a, std::uint32_t b) const = 0;

    /// A double click.
    virtual void OnItemActivated(HTREEITEM item) = 0;
    virtual void OnKillFocus() = 0;
    /// A click has selected an item, or the selection has reached an enabled leaf in another way.
    virtual void UpdateOkButton() = 0;

protected:
    ~IVeskCustomTreeDrawConfigurator() = default;
};

/// A tree whose leaves look like links, may be disabled and may have a line of key words under them. It marks the
/// occurrences of a text, and says so when it is empty.
class VeskCustomTreeCtrl : public WindowObject {
public:
    static constexpr int kControlId = 32798;

    /// The configurator must outlive the window.
    explicit VeskCustomTreeCtrl(IVeskCustomTreeDrawConfigurator& configurator) : m_configurator(configurator) {}

    /// Throws when the window cannot be made.
    void CreateIn(HWND parent, const RECT& rect, DWORD exStyle);

    /// Among the children of `start`; with `recursive` also below them, depth first. Null when there is none.
    HTREEITEM FindItem(std::uint32_t data, HTREEITEM start, bool recursive) const;
    /// A leaf with that label, in any letter case.
    HTREEITEM FindItemByText(std::wstring_view text, HTREEITEM start, bool recursive) const;

    HTREEITEM GetSelectedItem() const { return TreeView_GetNextItem(Handle(), nullptr, TVGN_CARET); }
    /// These give 0 without an item.
    std::uint32_t GetSelectedItemData() const { return GetItemData(GetSelectedItem()); }
    std::uint32_t GetItemData(HTREEITEM item) const;
    std::wstring GetHighlightText() const { return m_configurator.GetHighlightText(); }

    HTREEITEM InsertItem(std::wstring text, std::uint32_t data, HTREEITEM parent, HTREEITEM after = TVI_LAST);
    void SetItemData(HTREEITEM item, std::uint32_t data);
    /// Sets TVIS_ bits, without asking anybody.
    void AddItemState(HTREEITEM item, UINT state);
    /// Null selects nothing.
    void SelectItem(HTREEITEM item) { Send(TVM_SELECTITEM, TVGN_CARET, item); }
    void Expand(HTREEITEM item) { Send(TVM_EXPAND, TVE_EXPAND, item); }
    void ExpandAll(HTREEITEM item);
    void DeleteAllItems() { Send(TVM_DELETEITEM, 0, TVI_ROOT); }

protected:
    /// A click has selected an item.
    virtual void OnItemClicked() {}

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    LRESULT Send(UINT message, WPARAM wParam, HTREEITEM item) const;
    HTREEITEM Find(const std::function<bool(HTREEITEM)>& matches, HTREEITEM start, bool recursive) const;
    bool IsEmpty() const { return Send(TVM_GETCOUNT, 0, nullptr) == 0; }

    /// Null unless the client point lies on an item's label or pictures.
    HTREEITEM ItemAt(POINT point) const;
    HTREEITEM ItemUnderMouse() const;
    bool IsInert(HTREEITEM item) const;
    bool IsInSizeBox(POINT screenPoint) const;
    bool OnClick();

    IVeskCustomTreeDrawConfigurator& m_configurator;
};
