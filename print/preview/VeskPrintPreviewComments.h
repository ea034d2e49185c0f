#pragma once

#include "ui/frame/dialogs/VeskModelessDialogBase.h"

#include <string>

class PrintElementSet;
class VeskPrintPreview;

/// The bar above the preview in which the user writes a comment for the page.
class VeskPrintPreviewComments final : public VeskModelessDialogBase {
public:
    /// In the preview's window. Throws when it cannot be made.
    VeskPrintPreviewComments(VeskPrintPreview& preview, PrintElementSet& elements, VeskMessageLoopImitation& loop);

    bool IsCommentSet() const { return !m_comment.empty(); }
    /// As HTML.
    const std::wstring& GetCommentText() const { return m_comment; }

    /// In which the user writes.
    HWND GetField() const;

    /// Takes the keys that lead through the bar, and leaves all others to the frame's shortcuts.
    BOOL PreTranslateMessage(MSG* message) override;

private:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id);

    void Set();
    void Clear();
    /// Prints the comment or not, and shows that in the preview.
    void IncludeComment(bool included) const;
    void LayOut(SIZE size) const;

    VeskPrintPreview& m_preview;
    PrintElementSet& m_elements;
    std::wstring m_comment;
};
