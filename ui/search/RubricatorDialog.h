#pragma once

#include "platform/objects/ComPtr.h"

#include <string>

class BaseViewThreadContext;

namespace VeskCore {
struct IDataRow;
}

namespace VeskHidden {
struct IRubricatorController;
}

/// What BaseViewThreadContext::ShowRubricatorDialog does. The active window owns the dialog.
ComPtr<VeskCore::IDataRow> RunRubricatorDialog(BaseViewThreadContext& context, const std::wstring& initialText,
                                               VeskHidden::IRubricatorController* controller);
