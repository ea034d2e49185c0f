#pragma once

#include "ui/dialogs/ElementDialog.h"

class BaseViewThreadContext;

/// "О программе": the product's addresses, its version, and the name and notice of the view's city.
class CAboutDlg final : public ElementDialog {
public:
    /// For a view that the root object has opened; its failures come as _com_error.
    explicit CAboutDlg(BaseViewThreadContext& context);

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnLink(const std::wstring& code) override;

    /// Throws for an unknown code.
    void OpenLink(const std::wstring& code);

    BaseViewThreadContext& m_context;
};
