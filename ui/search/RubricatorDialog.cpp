#include "ui/search/RubricatorDialog.h"

#include "api/idl/IRubricatorController.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableRub.h"
#include "api/util/ApiCall.h"
#include "platform/windows/Input.h"
#include "ui/search/rubrictree/VeskRubricatorDlg.h"

ComPtr<VeskCore::IDataRow> RunRubricatorDialog(VeskCOMDatabase& database, const std::wstring& initialText,
                                               VeskHidden::IRubricatorController* controller) {
    const auto rowOf = [&](std::uint32_t rubric) { return database.GetRubTable().GetRub3(rubric); };
    RubricatorDlgFillModal::RubricFilter isAllowed;
    if (controller)
        isAllowed = [&](std::uint32_t rubric) {
            const auto row = rowOf(rubric);
            return !row || Ask(controller, &VeskHidden::IRubricatorController::IsRubricAvailable, row);
        };

    VeskRubricatorDlg dialog(database.GetCity(), std::make_unique<RubricatorDlgFillModal>(std::move(isAllowed)),
                             GetActiveWindow(), initialText);
    // The view may close, and its data base end, before this returns.
    const std::weak_ptr<VeskCOMDatabase> open = database.GetWeakLink();
    return dialog.DoModal() == IDOK && !open.expired() ? rowOf(dialog.GetRubricId()) : nullptr;
}
