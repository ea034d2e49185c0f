#pragma once

#include "core/dialogs/ModalDialog.h"

#include <functional>
#include <memory>

namespace VeskUtil {
class CImageHyperLink;
}

namespace Feedback {

/// To an item's editor: a field has changed.
constexpr UINT WM_UPDATE_OK_STATE = WM_USER + 16;

// The editor's columns, in dialog units
constexpr int kLabelLeft = 7;
constexpr int kFieldLeft = 46;
constexpr int kFieldRight = 254;

/// The item's own fields, which the editor shows below the comment. They write into the editor's copy of the item.
class FeedbackSubDialogBase {
public:
    virtual ~FeedbackSubDialogBase() = default;

    /// In the editor's columns, from 0 down. The editor makes them, and shows them when the user wants them.
    virtual std::vector<DialogItem> MakeItems() const = 0;
    /// Fills the controls, which are there now.
    virtual void OnInitDialog(HWND editor) = 0;
    virtual bool HasContent() const = 0;
    /// Takes over what the user has entered; false when that is what the item had.
    virtual bool Apply() = 0;
};

struct EditorParams {
    std::wstring title;
    std::wstring hint; ///< of the comment
    int icon = 0;
    std::wstring okText = {}; ///< empty for "OK"
    bool expanded = false;    ///< shows the fields at once
    /// Called every few seconds, when the item has what could be confirmed now. It gives the item back as it was.
    std::function<void()> onTyped = {};
};

/// The dialog for one item of a card: a comment for the operator, and behind a link the item's own fields.
class FeedbackMainEditor final : public ModalDialog {
public:
    /// The comment is the item's, and must outlive the editor. An item may have no fields.
    FeedbackMainEditor(EditorParams params, std::wstring& comment, std::unique_ptr<FeedbackSubDialogBase> fields);
    ~FeedbackMainEditor() override;

    /// Whether the user has changed the item. A cancelled editor leaves it as it was; one that is closed with the city
    /// takes over what has been typed.
    bool Run();

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    int GetButtonTop() const;
    void AskToClose();
    void TakeOver();
    void TellWhatIsTyped();
    void UpdateOkState();
    void ShowFields(bool shown);
    void Expand();

    EditorParams m_params;
    std::wstring& m_comment;
    /// Only until the window's end.
    std::unique_ptr<FeedbackSubDialogBase> m_fields;
    const std::vector<DialogItem> m_fieldItems;
    std::unique_ptr<VeskUtil::CImageHyperLink> m_link;
    bool m_answered = false;
    bool m_changed = false;
};

} // namespace Feedback
