#include "feedback/map/DialogLook.h"

#include "platform/drawing/Text.h"
#include "platform/windows/WindowIcons.h"

namespace Feedback {
namespace {

constexpr int kRequiredPicture = 930;

} // namespace

DialogItem RequiredMark(int id, int x, int y) {
    return DialogItems::Make(WC_STATIC, id, {}, {x, y, 6, 9}, SS_ICON | SS_CENTERIMAGE);
}

void ShowRequiredMarks(HWND dialog, std::initializer_list<int> ids) {
    const auto picture = reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kRequiredPicture));
    for (const int id : ids)
        SendDlgItemMessageW(dialog, id, STM_SETIMAGE, 0, picture);
}

void SetFonts(HWND dialog, std::initializer_list<int> ids, HFONT font) {
    for (const int id : ids)
        SendDlgItemMessageW(dialog, id, WM_SETFONT, reinterpret_cast<WPARAM>(font), TRUE);
}

int TextWidth(HWND control, const std::wstring& text) {
    const HDC dc = GetDC(control);
    SelectObject(dc, reinterpret_cast<HFONT>(SendMessageW(control, WM_GETFONT, 0, 0)));
    SIZE size{};
    GetTextExtentPoint32W(dc, text.c_str(), static_cast<int>(text.size()), &size);
    ReleaseDC(control, dc);
    return size.cx;
}

} // namespace Feedback
