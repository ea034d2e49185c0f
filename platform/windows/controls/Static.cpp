#include "platform/windows/Controls.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/Look.h"

namespace Platform {
namespace {

class Static final : public Control {
public:
    using Control::Control;

private:
    void Paint(HDC dc, const RECT& client) override {
        SetTextColor(dc, GetSysColor(COLOR_WINDOWTEXT));
        PaintBackground(dc, client, WM_CTLCOLORSTATIC);
        PaintText(dc, GetWindowTextW(m_window), client, Format(), TextColour(GetTextColor(dc)));
    }

    UINT Format() const {
        const UINT alignment = Style() & SS_CENTER ? DT_CENTER : Style() & SS_RIGHT ? DT_RIGHT : DT_LEFT;
        return kWrappedText | alignment | (Style() & SS_NOPREFIX ? DT_NOPREFIX : 0);
    }
};

} // namespace

WindowClass StaticClass() {
    return {WC_STATIC, kMouseTransparent, ControlProcedure<Static>};
}

} // namespace Platform
