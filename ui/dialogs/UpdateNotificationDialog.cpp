#include "ui/dialogs/UpdateNotificationDialog.h"

#include "core/links/OpenUrl.h"
#include "strings/HelpText.h"
#include "ui/dialogs/SmallDialogPages.h"

UpdateNotificationDialog::UpdateNotificationDialog() {
    Init(MakeUpdateNotificationElement(), HelpText::kYes, HelpText::kNo);
}

void UpdateNotificationDialog::OnOK() {
    VeskHTMLDialog::OnOK();
    OpenUrl(GetExternalPageAddress(kProductSitePage));
}
