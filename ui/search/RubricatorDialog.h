#pragma once

#include "platform/objects/ComPtr.h"

#include <string>

class VeskCOMDatabase;

namespace VeskCore {
struct IDataRow;
}

namespace VeskHidden {
struct IRubricatorController;
}

/// What BaseViewThreadContext::ShowRubricatorDialog does. The active window owns the dialog.
ComPtr<VeskCore::IDataRow> RunRubricatorDialog(VeskCOMDatabase& database, const std::wstring& initialText,
                                               VeskHidden::IRubricatorController* controller);
