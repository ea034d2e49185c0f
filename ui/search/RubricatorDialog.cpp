#include "ui/search/RubricatorDialog.h"

#include "api/idl/Database.h"
#include "platform/windows/Input.h"
#include "ui/search/rubrics/Rubrics.h"
#include "ui/search/rubrictree/VeskRubricatorDlg.h"

ComPtr<VeskCore::IDataRow> RunRubricatorDialog(BaseViewThreadContext& context, const std::wstring& initialText,
                                               VeskHidden::IRubricatorController* controller) {
    VeskRubricatorDlg dialog(context, std::make_unique<RubricatorDlgFillModal>(controller), GetActiveWindow(),
                             initialText);
    return dialog.DoModal() == IDOK ? GetRubricRow(context, dialog.GetRubricId()) : nullptr;
}
