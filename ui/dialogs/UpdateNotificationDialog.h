#pragma once

#include "ui/dialogs/VeskHTMLDialog.h"

/// Says that updates are to be had on the product's site, and opens it if the user wants that.
class UpdateNotificationDialog final : public VeskHTMLDialog {
public:
    UpdateNotificationDialog();

private:
    void OnOK() override;
};
