#include "feedback/dialogs/FeedbackChildBaseDlg.h"

#include "ui/frame/VeskPaintManager.h"

namespace Feedback {

DialogTemplate MakePageTemplate(int height, std::vector<DialogItem> items) {
    constexpr int kWidth = 201;
    return {.style = WS_CHILD | DS_CONTROL, .width = kWidth, .height = height, .items = std::move(items), .exStyle = 0};
}

DialogItem SendButton(int id, UINT text, DialogItems::Place place) {
    DialogItem button = DialogItems::Button(id, LoadStringResource(text), place);
    button.style |= BS_NOTIFY;
    return button;
}

void SetUpLink(VeskUtil::CImageHyperLink& link, HWND control, std::function<void()> onClick) {
    const COLORREF colour = GetVeskPaintManager().GetThemeColor(L"LumoRouteSettingsDialog", L"LinkColor");
    link.SubclassCommandLink(control, std::move(onClick));
    link.SetColors(colour, colour);
    link.SetHoverColor(colour);
}

void SetFont(HWND control, HFONT font) {
    SendMessageW(control, WM_SETFONT, reinterpret_cast<WPARAM>(font), TRUE);
}

} // namespace Feedback
