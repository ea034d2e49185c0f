#pragma once

#include "api/host/plugins/dialog/CPluginsListBox.h"
#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/ModalDialog.h"

/// "Дополнительные модули": all plug-ins of a view with their states. Switching one on or off is stored at once, and
/// holds for the views that open later. In a view without a plug-in manager it ends at once.
class CPluginsDialog final : public ModalDialog {
public:
    explicit CPluginsDialog(BaseViewThreadContext& context) : m_context(context), m_list(context) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override { EndDialog(0); }
    void OnCancel() override { EndDialog(0); }
    void OnClicked(int id) override;

    BaseViewThreadContext& m_context;
    VeskUtil::CImageHyperLink m_link;
    CPluginsListBox m_list;
};

/// Puts the dialog into the application menu of the view's frame.
void AddPluginsMenuEntry(BaseViewThreadContext& context);
