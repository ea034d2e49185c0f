#pragma once

#include "ui/search/advanced/HintedEditor.h"
#include "ui/search/fields/UniSearchControlCallbackBase.h"

/// A field of the dialog that suggests rows of some tables, and searches for the row that was chosen or else for the
/// first. It is disabled in a city that has none of its tables.
class SuggestingEditor : public HintedEditor, public UniSearchControlCallbackBase, private IVeskPopupCtrlCallback {
public:
    /// Where the field goes: it takes the rectangle, id and tab stop of the placeholder, which is destroyed.
    struct Site {
        BaseViewThreadContext& context;
        IEditorsCallback& dialog;
        HWND placeholder;
    };

    ~SuggestingEditor() override;

    std::wstring GetText() const override { return m_control.GetText(); }
    void SetText(const std::wstring& text) override { m_control.SetText(text); }

    /// Not for a text that is known to find nothing.
    bool SearchEnabled() const override;
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring GetUnfoundText() const override { return GetBehavior()->GetUnfoundText(); }
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

    void OnEnter() override { m_dialog.Search(); }
    BaseViewThreadContext& GetBaseViewContext() const override { return m_context; }

protected:
    SuggestingEditor(const Site& site, UINT hint, const std::vector<std::string_view>& tables, bool wordForms);

private:
    void ReplacePlaceholder(HWND placeholder);

    void OnTextChanged() override;
    void OnItemChosen(bool withText) override;
    void OnSearchKey() override { GetBehavior()->OnSearchKey(); }
    void OnPopupShown(bool shown) override { GetBehavior()->OnPopupShown(shown); }
    void OnSetFocus(HWND previous) override { GetBehavior()->OnSetFocus(previous); }
    void OnKillFocus(HWND next) override;
    void OnContextMenu(int x, int y) override { GetBehavior()->OnContextMenu(x, y); }

    BaseViewThreadContext& m_context;
    IEditorsCallback& m_dialog;
    VeskPopupCtrl m_control;
};

/// Without a row, its text is searched for as a name.
class HintedEditorOrg final : public SuggestingEditor {
public:
    explicit HintedEditorOrg(const Site& site);

    EditorKind GetKind() const override { return EditorKind::Organisation; }
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

    void RegisterResultKinds() override;
    /// Offers the text itself above the firms, unless it means the only one.
    void PostProcessResults(PopupCtrlItems& items) override;
};

class HintedEditorLocation final : public SuggestingEditor {
public:
    explicit HintedEditorLocation(const Site& site);

    EditorKind GetKind() const override { return EditorKind::Location; }
    void RegisterResultKinds() override;
};

class HintedEditorRubric final : public SuggestingEditor {
public:
    explicit HintedEditorRubric(const Site& site);

    EditorKind GetKind() const override { return EditorKind::Rubric; }
    void RegisterResultKinds() override;
};
