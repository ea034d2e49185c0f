#pragma once

#include "platform/ribbon/CXTPControlCustom.h"

/// A field for one line of text. Its edit window is made when the control is first shown. Enter executes it.
class CXTPControlEdit : public CXTPControlCustom {
public:
    CXTPControlEdit();
    ~CXTPControlEdit() override;

    /// Setting it does not call OnEditChanged.
    const std::wstring& GetEditText() const { return m_text; }
    void SetEditText(std::wstring text);

    /// Shown muted while the field is empty.
    const std::wstring& GetEditHint() const { return m_hint; }
    void SetEditHint(std::wstring hint);

    bool IsReadOnly() const { return m_readOnly; }
    void SetReadOnly(bool readOnly);

    /// The user has changed the text. A copy hands it to its original.
    virtual void OnEditChanged();

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlEdit>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;
    bool OnSetSelected(bool selected) override;
    void OnHostedCommand(UINT code) override;
    SIZE GetSize(HDC dc) const override;
    void SetRect(const RECT& rect) override;
    void Draw(HDC dc) const override;

protected:
    /// Without an edit window the derived class draws the text.
    bool HasEditWindow() const { return m_hasEditWindow; }
    void SetHasEditWindow(bool has);

    void SelectAllText() const;
    void HandTextToOriginal() const;

private:
    void CreateEditWindow();
    void DestroyEditWindow();

    std::wstring m_text;
    std::wstring m_hint;
    bool m_readOnly = false;
    bool m_hasEditWindow = true;
    bool m_settingText = false;
};
