#pragma once

#include "feedback/card/CardModel.h"
#include "feedback/editors/FeedbackMainEditor.h"
#include "ui/search/advanced/HintedEditor.h"

class BaseViewThreadContext;

namespace Feedback {

/// Up to three fields for texts of the item, in rows.
class EditBoxesSubDialog : public FeedbackSubDialogBase {
public:
    struct EditBox {
        std::wstring label; ///< empty for a field that continues a row
        std::wstring hint;
        std::wstring* text; ///< the item's
        int row = 0;
        int left = kFieldLeft;
        int right = kFieldRight;
    };

    explicit EditBoxesSubDialog(std::vector<EditBox> boxes) : m_boxes(std::move(boxes)) {}

    std::vector<DialogItem> MakeItems() const override;
    void OnInitDialog(HWND editor) override;
    bool HasContent() const override;
    bool Apply() override;

protected:
    static constexpr int kFirstBox = 1156;

    HWND Item(int id) const { return GetDlgItem(m_editor, id); }
    virtual std::wstring GetText(std::size_t box) const;

private:
    std::vector<EditBox> m_boxes;
    HWND m_editor = nullptr;
};

/// Suggests the city's streets and houses while the user types the address, but takes any text.
class SubDialogBranch final : public EditBoxesSubDialog, private IEditorsCallback {
public:
    SubDialogBranch(BaseViewThreadContext& context, Branch& branch);
    ~SubDialogBranch() override;

    void OnInitDialog(HWND editor) override;

private:
    class AddressSearchCtrl;

    std::wstring GetText(std::size_t box) const override;
    void UpdateButtons() override;
    void Search() override {}

    BaseViewThreadContext& m_context;
    const Branch& m_branch;
    std::unique_ptr<AddressSearchCtrl> m_address;
};

class SubDialogPhone final : public EditBoxesSubDialog {
public:
    explicit SubDialogPhone(Contact& phone);

    std::vector<DialogItem> MakeItems() const override;
    void OnInitDialog(HWND editor) override;
    bool Apply() override;

private:
    Contact& m_phone;
};

} // namespace Feedback
