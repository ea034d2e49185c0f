#pragma once

#include "platform/windows/WindowObject.h"

namespace Feedback {

/// Underlines a static control's text with dots, and shows another text while the pointer rests on it.
class CriteriaCtrl final : public WindowObject {
public:
    ~CriteriaCtrl() override;

    /// False when it is no window, or the object has one already.
    bool SubclassWindow(HWND control);
    /// An empty text shows no tooltip.
    void SetTooltipText(const std::wstring& text);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint();

    HWND m_toolTip = nullptr;
};

} // namespace Feedback
