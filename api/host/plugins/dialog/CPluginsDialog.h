#pragma once

#include "api/host/plugins/dialog/CPluginsListBox.h"
#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/ModalDialog.h"

/// "Дополнительные модули": plug-ins with their states. Switching one on or off is stored at once, and holds for the
/// views that open later.
class CPluginsDialog final : public ModalDialog {
public:
    CPluginsDialog(PluginShells plugins, std::shared_ptr<CHelpSvc> help)
        : m_plugins(std::move(plugins)), m_list(std::move(help)) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override { EndDialog(0); }
    void OnCancel() override { EndDialog(0); }
    void OnClicked(int id) override;

    const PluginShells m_plugins;
    VeskUtil::CImageHyperLink m_link;
    CPluginsListBox m_list;
};
