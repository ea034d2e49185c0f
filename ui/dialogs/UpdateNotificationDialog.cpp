#include "ui/dialogs/UpdateNotificationDialog.h"

#include "core/links/OpenUrl.h"
#include "ui/dialogs/SmallDialogPages.h"

UpdateNotificationDialog::UpdateNotificationDialog() {
    Init(MakeUpdateNotificationElement(), SmallDialogText::kYes, SmallDialogText::kNo);
}

void UpdateNotificationDialog::OnOK() {
    VeskHTMLDialog::OnOK();
    OpenUrl(GetExternalPageAddress(kProductSitePage));
}
