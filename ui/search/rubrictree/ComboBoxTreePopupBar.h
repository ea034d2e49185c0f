#pragma once

#include "platform/ribbon/CXTPControlComboBoxPopupBar.h"
#include "platform/ribbon/CXTPControlCustom.h"
#include "ui/search/rubrictree/VeskCustomTreeCtrl.h"

/// The rubric tree of a drop-down, in which one click on a leaf chooses it.
class VeskCustomTree final : public VeskCustomTreeCtrl {
public:
    VeskCustomTree(IVeskCustomTreeDrawConfigurator& configurator, std::function<void()> onClicked)
        : VeskCustomTreeCtrl(configurator), m_onClicked(std::move(onClicked)) {}

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnItemClicked() override { m_onClicked(); }

    std::function<void()> m_onClicked;
};

/// The only control of a ComboBoxTreePopupBar. The pointer that passes over it leaves the focus in the field.
class TreePopupControl final : public CXTPControlCustom {
public:
    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<TreePopupControl>(recursive); }
    bool OnSetSelected(bool) override { return true; }
};

/// The drop-down of a combo box that holds the rubric tree in place of a list. Its items are numbered by their data
/// words. Down leads from the combo box's field into the tree, and Up from the tree's first item back.
class ComboBoxTreePopupBar final : public CXTPControlComboBoxPopupBar {
public:
    explicit ComboBoxTreePopupBar(std::shared_ptr<IVeskCustomTreeDrawConfigurator> configurator);
    ~ComboBoxTreePopupBar() override;

    VeskCustomTree& GetTreeCtrl() { return m_tree; }
    bool TreeHasFocus() const;
    /// If the tree has it.
    void GiveFocusToField();

    int GetCurSel() const override;
    /// A number that is no item's leaves the selection on the best match of the text.
    void SetCurSel(int item) override;
    std::wstring GetItemText(int item) const override;
    int FindStringExact(const std::wstring& text) const override;

    /// Null: the copies of a rubric combo box share one bar.
    std::shared_ptr<CXTPPopupBar> Clone() const override { return nullptr; }
    bool OnKeyDown(UINT key) override;
    /// A letter goes into the field, also while the tree has the focus.
    bool OnMnemonic(const MSG& message) override;

private:
    HTREEITEM FindItem(int item) const { return m_tree.FindItem(static_cast<std::uint32_t>(item), TVI_ROOT, true); }
    int NumberOf(HTREEITEM item) const { return item ? static_cast<int>(m_tree.GetItemData(item)) : kNoItem; }
    bool IsFirstItemSelected() const;

    std::shared_ptr<IVeskCustomTreeDrawConfigurator> m_configurator;
    /// The tree's parent while the bar is closed.
    WindowObject m_holder;
    VeskCustomTree m_tree;
};
