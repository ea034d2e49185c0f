#pragma once

#include "platform/windows/Windows.h"

#include <string>

namespace LumoNotes {

/// The editor of a note's text, whose lines end with a line feed.
class NodeAskDialog {
public:
    explicit NodeAskDialog(std::wstring text);

    /// Of the upper left corner, on the screen.
    void SetPosition(POINT position) { m_position = position; }

    /// IDOK, IDCANCEL, or -1 when it cannot be shown.
    INT_PTR DoModal(HWND owner);

    /// As it was before, unless the user has chosen OK.
    std::wstring GetText() const;

private:
    INT_PTR HandleMessage(HWND dialog, UINT message, WPARAM wParam);

    std::wstring m_text; ///< with the line ends of a field
    POINT m_position{};
};

} // namespace LumoNotes
