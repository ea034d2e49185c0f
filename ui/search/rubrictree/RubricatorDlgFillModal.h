#pragma once

#include "ui/search/rubrictree/VeskRubricatorTreeFill.h"

#include <functional>

class VeskRubricatorDlg;

/// The filler of a tree in which the user chooses one rubric of the third level.
class RubricatorDlgFillModal : public VeskRubricatorTreeFill {
public:
    using RubricFilter = std::function<bool(std::uint32_t rubric)>;

    /// Without a filter every rubric may be chosen.
    explicit RubricatorDlgFillModal(RubricFilter isAllowed = {}) : m_isAllowed(std::move(isAllowed)) {}

    /// The dialog that a choice ends, if the tree is in one.
    void SetDialog(VeskRubricatorDlg* dialog) { m_dialog = dialog; }
    /// Does nothing unless the selected item can be chosen.
    void OnOk();
    void OnCancel();

    /// These answer as for a line of key words when nothing is selected.
    RubricItemData::Level GetSelectedLevel() const { return Selected().level; }
    std::uint32_t GetSelectedRubricId() const { return Selected().id; }
    bool IsSelectedEnabled() const { return !Selected().disabled; }
    /// Among the rubrics in the tree, in any letter case; 0 when there is none.
    std::uint32_t FindRubricByName(std::wstring_view name) const;

    void OnItemActivated(HTREEITEM item) override;
    void UpdateOkButton() override;

private:
    bool IsRubricAllowed(std::uint32_t rubric) override { return !m_isAllowed || m_isAllowed(rubric); }
    RubricItemData Selected() const { return DataOf(Tree().GetSelectedItem()); }
    bool CanChooseSelected() const { return GetSelectedLevel() == RubricItemData::Leaf && IsSelectedEnabled(); }

    RubricFilter m_isAllowed;
    VeskRubricatorDlg* m_dialog = nullptr;
};
