#include "platform/windows/ProgressBar.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"

namespace Platform {
namespace {

class ProgressBar final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case PBM_GETPOS: return m_position;
        case PBM_SETPOS: return MoveTo(static_cast<int>(wParam));
        case PBM_SETRANGE32:
            m_lowest = static_cast<int>(wParam);
            m_highest = std::max(m_lowest, static_cast<int>(lParam));
            return MoveTo(m_position);
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    int MoveTo(int position) {
        Repaint();
        return std::exchange(m_position, std::clamp(position, m_lowest, m_highest));
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintBackground(dc, client, WM_CTLCOLORBTN);
        FillRoundedRect(dc, client, kControlRadius, GetControlColours().line);
        if (m_position == m_lowest)
            return;
        const double share = (static_cast<double>(m_position) - m_lowest) / (static_cast<double>(m_highest) - m_lowest);
        IntersectClipRect(dc, 0, 0, static_cast<int>(share * client.right), client.bottom);
        FillRoundedRect(dc, client, kControlRadius, TextColour(GetControlColours().accent));
    }

    int m_lowest = 0;
    int m_highest = 100;
    int m_position = 0;
};

} // namespace

WindowClass ProgressBarClass() {
    return {PROGRESS_CLASS, 0, ControlProcedure<ProgressBar>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
