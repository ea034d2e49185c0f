#pragma once

#include "app/view/options/OptionValue.h"
#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/ModalDialog.h"

class RuntimeOptions;

/// The general settings. Nothing changes before OK, which applies them to all open views and saves them; only the
/// colours, which have a dialog of their own, change with that one's OK.
class VeskRuntimeOptionsDialog final : public ModalDialog {
public:
    explicit VeskRuntimeOptionsDialog(RuntimeOptions& options) : m_options(options) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnClicked(int id) override;
    void OnOK() override;

    void ShowValues(bool (IOptionValueT<bool>::*read)() const);

    RuntimeOptions& m_options;
    VeskUtil::CImageHyperLink m_restoreDefaults;
};
