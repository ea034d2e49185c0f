#pragma once

#include "platform/windows/Windows.h"

#include <functional>
#include <string>

namespace LumoNotes {

/// The editor of a note's text, whose lines end with a line feed.
class NodeAskDialog {
public:
    /// `accept` gets a changed text: by OK, or as it is when the dialog has to go with its city.
    NodeAskDialog(std::wstring text, std::function<void(std::wstring text)> accept);

    /// Of the upper left corner, on the screen.
    void SetPosition(POINT position) { m_position = position; }

    void DoModal(HWND owner);

private:
    INT_PTR HandleMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    /// For Escape and the close box.
    void AskToClose(HWND dialog);
    bool IsChanged(HWND dialog) const;

    std::wstring m_text; ///< with the line ends of a field
    const std::function<void(std::wstring text)> m_accept;
    POINT m_position{};
    bool m_isCancelled = false;
};

} // namespace LumoNotes
