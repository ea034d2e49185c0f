#pragma once

#include "platform/windows/WindowObject.h"
#include "ui/html/view/ElementHTMLite.h"

/// The line under the ribbon that says what was searched for. A text that is too long for it wraps, up to three lines.
class CriteriaLine final : public WindowObject {
public:
    /// Makes its window in the parent, with the invitation to search. `changed` is called after each new text, which
    /// may need another height.
    CriteriaLine(HWND parent, std::function<void()> changed);

    /// Shows a search's description, which is criteria XML. One that is empty or unreadable brings the invitation back.
    void SetDescription(const std::wstring& description);

    int GetHeight(int width);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint();
    void Load(const std::wstring& description);

    ElementHTMLite m_html;
    SIZE m_unwrapped{};
    std::function<void()> m_changed;
};
