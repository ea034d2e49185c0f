#pragma once

#include "platform/Types.h"

namespace LumoNotes {

/// Asks what an import does to organisations that have notes already.
class CImportSettingsDlg {
public:
    static constexpr int kReplace = 203;
    static constexpr int kKeep = 204;

    /// One of these, IDCANCEL, or -1 when it cannot be shown.
    INT_PTR DoModal(HWND owner);
};

} // namespace LumoNotes
