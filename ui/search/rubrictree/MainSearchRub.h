#pragma once

#include "ui/search/combo/SearchComboSubStrBase.h"

class ComboBoxTreePopupBar;
class VeskCustomTree;

/// A combo box for the criterion "vesk_rub:idx". Its drop-down is the rubric tree, narrowed by the text. A rubric is
/// chosen in the tree, which searches at once, or by its exact name; typing drops the choice. Its copies share tree and
/// choice with it.
class MainSearchRub : public SearchComboSubStrBase {
public:
    MainSearchRub();
    ~MainSearchRub() override;

    /// These two throw until it is added to a group.
    VeskCustomTree& GetTreePopupWindow() const;
    void SetRubric(const std::wstring& text, std::uint32_t rubric);

    void OnAddedToGroup(VeskSearchGroup& group) override;

    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<MainSearchRub>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;
    void OnEditChanged() override;
    void OnSelChanged() override;
    void OnExecute() override;
    void OnClick(std::optional<POINT> point) override;
    /// It keeps the focus while its tree has it.
    void SetFocused(bool focused) override;
    bool OnSetPopup(bool open) override;
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;
    bool OnHookMouseWheel(int delta) override;

protected:
    void RefillItems() override;
    bool CanShowDropDown() const override { return !IsEmpty() && IsFocused(); }

private:
    struct RubricComboState;

    RubricComboState& State() const;
    /// False when the text is no rubric's name.
    bool ChooseByName();

    std::shared_ptr<RubricComboState> m_state;
    std::optional<DWORD> m_closedByFocusLoss; ///< the tick count then
};
