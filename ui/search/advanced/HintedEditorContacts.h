#pragma once

#include "platform/windows/WindowObject.h"
#include "ui/search/advanced/HintedEditor.h"

struct TypedCriterion;

/// A plain edit control of the dialog whose text is the criterion.
class HintedEditorContacts : public HintedEditor, private WindowObject {
public:
    std::wstring GetText() const override;
    void SetText(const std::wstring& text) override;

    bool SearchEnabled() const override;
    /// A set that has the criterion keeps it.
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

protected:
    HintedEditorContacts(HWND edit, IEditorsCallback& dialog, UINT hint, const TypedCriterion& criterion);

    /// What is searched for; empty for a text that holds nothing of the kind.
    virtual std::wstring GetValue() const = 0;

private:
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;

    IEditorsCallback& m_dialog;
    const TypedCriterion& m_criterion;
};

class HintedEditorPhone final : public HintedEditorContacts {
public:
    HintedEditorPhone(HWND edit, IEditorsCallback& dialog);
    EditorKind GetKind() const override { return EditorKind::Phone; }

private:
    std::wstring GetValue() const override;
};

class HintedEditorWeb final : public HintedEditorContacts {
public:
    HintedEditorWeb(HWND edit, IEditorsCallback& dialog);
    EditorKind GetKind() const override { return EditorKind::Web; }

private:
    std::wstring GetValue() const override;
};
