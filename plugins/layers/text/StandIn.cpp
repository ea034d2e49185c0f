#include "plugins/layers/text/THTMLEditFrame.h"
#include "plugins/layers/text/TTimeForm.h"

namespace LumoLayer {

THTMLEditFrame::THTMLEditFrame(HWND) {}
void THTMLEditFrame::Load(const TUIProxy&) {}
void THTMLEditFrame::Store(TUIProxy&) const {}
void THTMLEditFrame::OnCommand(int, int) {}
bool TTimeForm::EditSpan(HWND, bool&, DATE, DATE) {
    return false;
}
bool TTimeForm::EditFilter(HWND, bool&, DATE, DATE) {
    return false;
}
void TTimeForm::OnCommand(int, int) {}
std::wstring DateTimeText(DATE) {
    return {};
}

} // namespace LumoLayer
