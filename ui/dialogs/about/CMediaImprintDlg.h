#pragma once

#include "core/dialogs/ModalDialog.h"

class BaseViewThreadContext;

/// "Выходные данные": the imprint in the header of the view's data file.
class CMediaImprintDlg final : public ModalDialog {
public:
    explicit CMediaImprintDlg(BaseViewThreadContext& context) : m_context(context) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;

    BaseViewThreadContext& m_context;
};
