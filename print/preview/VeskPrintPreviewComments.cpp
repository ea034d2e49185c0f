#include "print/preview/VeskPrintPreviewComments.h"

#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "print/VeskPrintPreview.h"
#include "print/document/PrintElementSet.h"
#include "strings/PrintPreviewText.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr int kSetButton = 1064;
constexpr int kClearButton = 1065;
constexpr int kCloseButton = 1066;
constexpr int kEdit = 1067;
constexpr int kLabel = 1068;
constexpr int kPicture = 1070;

constexpr int kSetIcon = 461;
constexpr int kClearIcon = 577;
constexpr int kCloseIcon = 578;
constexpr int kCommentPicture = 579;

// In pixels
constexpr int kSideMargin = 30;
constexpr int kEdgeMargin = 5;
constexpr int kPictureTop = 10;
constexpr int kPictureSize = 48;
/// What a label beside it must leave of the field.
constexpr int kLeastFieldWidth = 230;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.style = WS_CHILD | DS_CONTROL,
            .width = 325,
            .height = 61,
            .items = {Make(WC_STATIC, kPicture, {}, {}, SS_ICON),
                      Label(kLabel, LoadStringResource(PrintPreviewText::kComment), {7, 41, 52, 11},
                            SS_CENTER | SS_NOPREFIX),
                      Edit(kEdit, {65, 7, 161, 47}, ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN),
                      Button(kSetButton, LoadStringResource(PrintPreviewText::kSet), {233, 8, 65, 14}),
                      Button(kClearButton, LoadStringResource(PrintPreviewText::kClear), {233, 24, 65, 14}),
                      Button(kCloseButton, LoadStringResource(PrintPreviewText::kClose), {233, 40, 65, 14})},
            .exStyle = WS_EX_CONTROLPARENT};
}

SIZE SizeOf(HWND window) {
    const RECT client = ClientRectOf(window);
    return {client.right, client.bottom};
}

} // namespace

VeskPrintPreviewComments::VeskPrintPreviewComments(VeskPrintPreview& preview, PrintElementSet& elements,
                                                   VeskMessageLoopImitation& loop)
    : m_preview(preview), m_elements(elements) {
    if (!Create(MakeTemplate(), preview.Handle(), &loop))
        throw std::runtime_error("Can't create the comments bar");
}

HWND VeskPrintPreviewComments::GetField() const {
    return GetDlgItem(Handle(), kEdit);
}

bool VeskPrintPreviewComments::OnInitDialog() {
    const auto sendIcon = [this](int item, UINT message, int icon) {
        SendDlgItemMessageW(Handle(), item, message, 0, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, icon)));
    };
    sendIcon(kSetButton, BM_SETIMAGE, kSetIcon);
    sendIcon(kClearButton, BM_SETIMAGE, kClearIcon);
    sendIcon(kCloseButton, BM_SETIMAGE, kCloseIcon);
    sendIcon(kPicture, STM_SETIMAGE, kCommentPicture);
    SendDlgItemMessageW(Handle(), kEdit, EM_SETCUEBANNER, 0,
                        reinterpret_cast<LPARAM>(LoadStringResource(PrintPreviewText::kCommentHint).c_str()));
    return false;
}

BOOL VeskPrintPreviewComments::PreTranslateMessage(MSG* message) {
    const WPARAM key = message->message == WM_KEYDOWN ? message->wParam : 0;
    return (key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE) &&
           VeskModelessDialogBase::PreTranslateMessage(message);
}

INT_PTR VeskPrintPreviewComments::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE: LayOut({LOWORD(lParam), HIWORD(lParam)}); break;
    case WM_COMMAND: OnCommand(LOWORD(wParam)); break;
    case WM_CTLCOLORSTATIC:
        SetTextColor(reinterpret_cast<HDC>(wParam),
                     GetVeskPaintManager().GetThemeColor(L"LumoCriteriaOutput", L"CriteriaDirGreenFont"));
        return reinterpret_cast<INT_PTR>(GetSysColorBrush(COLOR_BTNFACE));
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

void VeskPrintPreviewComments::LayOut(SIZE size) const {
    const SIZE button = SizeOf(GetDlgItem(Handle(), kSetButton)), label = SizeOf(GetDlgItem(Handle(), kLabel));
    const auto place = [this](int item, int x, int y, int width, int height) {
        MoveWindowTo(GetDlgItem(Handle(), item), {x, y, x + width, y + height});
    };
    const int buttonLeft = size.cx - button.cx - kSideMargin;
    place(kSetButton, buttonLeft, kEdgeMargin, button.cx, button.cy);
    place(kClearButton, buttonLeft, size.cy / 2 - button.cy / 2, button.cx, button.cy);
    place(kCloseButton, buttonLeft, size.cy - button.cy - kEdgeMargin, button.cx, button.cy);

    // The label with its picture only stands where it leaves enough of the field.
    const int width = buttonLeft - 2 * kSideMargin;
    const bool hasLabel = width - kLeastFieldWidth >= label.cx;
    const int indent = hasLabel ? label.cx + kSideMargin : 0;
    place(kEdit, kSideMargin + indent, kEdgeMargin, width - indent, size.cy - 2 * kEdgeMargin);
    place(kLabel, kSideMargin, size.cy - label.cy - 2 * kEdgeMargin, label.cx, label.cy);
    place(kPicture, kSideMargin + (label.cx - kPictureSize) / 2, kPictureTop, kPictureSize, kPictureSize);
    for (const int item : {kLabel, kPicture})
        ShowWindow(GetDlgItem(Handle(), item), hasLabel ? SW_SHOWNA : SW_HIDE);
}

// Commands

void VeskPrintPreviewComments::OnCommand(int id) {
    switch (id) {
    case kSetButton: return Set();
    case kClearButton: return Clear();
    case kCloseButton: return OnCancel();
    }
}

void VeskPrintPreviewComments::OnCancel() {
    m_preview.ShowComments(false);
}

void VeskPrintPreviewComments::Set() {
    m_comment = HtmlEscape(GetDlgItemTextW(Handle(), kEdit));
    if (IsCommentSet())
        IncludeComment(true);
    else
        Clear();
}

void VeskPrintPreviewComments::Clear() {
    // The user can undo this.
    SendDlgItemMessageW(Handle(), kEdit, EM_SETSEL, 0, -1);
    SendDlgItemMessageW(Handle(), kEdit, WM_CLEAR, 0, 0);
    m_comment.clear();
    IncludeComment(false);
}

void VeskPrintPreviewComments::IncludeComment(bool included) const {
    m_elements.SetIncluded(m_elements.GetCommentElement(), included);
}
