#pragma once

#include "core/dialogs/ModalDialog.h"
#include "ui/search/rubrictree/RubricatorDlgFillModal.h"

/// The dialog "Рубрикатор": the tree of rubrics, narrowed by typing. DoModal answers IDOK when one was chosen.
class VeskRubricatorDlg final : public ModalDialog {
public:
    /// DoModal throws without a filler, and what filling throws.
    VeskRubricatorDlg(City& city, std::unique_ptr<RubricatorDlgFillModal> filler, HWND owner, std::wstring initialText);

    /// A row of "rub3"; 0 when none was chosen.
    std::uint32_t GetRubricId() const { return m_rubricId; }
    /// Ends the dialog; 0 cancels it.
    void Choose(std::uint32_t rubric);

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override { m_filler->OnOk(); }
    void OnCancel() override { m_filler->OnCancel(); }
    void OnClicked(int id) override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void LayOut();
    void CentreButton(int id, int x, int bottom);

    City& m_city;
    std::unique_ptr<RubricatorDlgFillModal> m_filler;
    std::unique_ptr<VeskCustomTreeCtrl> m_tree;
    std::wstring m_initialText;
    std::uint32_t m_rubricId = 0;
};
