#pragma once

#include "core/dialogs/DialogItems.h"

#include <initializer_list>

// What the dialogs of map reports share.

namespace Feedback {

/// The star before something that must be filled in. In dialog units.
DialogItem RequiredMark(int id, int x, int y);
/// Gives those of the dialog their picture; ids that it lacks are passed over.
void ShowRequiredMarks(HWND dialog, std::initializer_list<int> ids);

void SetFonts(HWND dialog, std::initializer_list<int> ids, HFONT font);
/// In the control's font.
int TextWidth(HWND control, const std::wstring& text);

} // namespace Feedback
