#include "print/printer/PrintProgress.h"

#include "core/dialogs/DialogItems.h"
#include "core/system/UiLanguage.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"
#include "platform/windows/ProgressBar.h"
#include "print/printer/PrinterLog.h"
#include "strings/PrinterText.h"

namespace {

constexpr DWORD kGraceTime = 1000;

constexpr UINT kShowMessage = WM_USER + 1;
constexpr UINT kEndMessage = WM_USER + 2;

enum Control { kText = 100, kBar };

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.caption = LoadStringResource(PrinterText::kPrinting),
            .width = 340,
            .height = 132,
            .items = {Label(kText, {}, {20, 20, 300, 20}), Make(PROGRESS_CLASS, kBar, {}, {20, 48, 300, 8}, 0),
                      Button(IDCANCEL, LoadStringResource(PrinterText::kCancel), {224, 84, 96, 28})},
            .inPixels = true,
            .exStyle = WS_EX_DLGMODALFRAME | WS_EX_TOPMOST};
}

POINT CentreOfActiveWindow() {
    RECT rect{};
    GetWindowRect(GetActiveWindow(), &rect);
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

void Centre(HWND window, POINT centre) {
    RECT rect{};
    GetWindowRect(window, &rect);
    if (centre != POINT{})
        MoveWindow(window, centre.x - Width(rect) / 2, centre.y - Height(rect) / 2, Width(rect), Height(rect), FALSE);
}

} // namespace

PrintProgress::PrintProgress(UINT pageCount)
    : m_pageCount(pageCount), m_ended(CreateEventW(nullptr, TRUE, FALSE, nullptr)) {
    m_thread.reset(CreateThread([this, centre = CentreOfActiveWindow()] { LogFailureOf([&] { RunWindow(centre); }); }));
}

PrintProgress::~PrintProgress() {
    SetEvent(m_ended.get());
    if (const HWND window = m_window)
        PostMessageW(window, kEndMessage, 0, 0);
    if (m_thread)
        WaitForSingleObject(m_thread.get(), INFINITE);
}

bool PrintProgress::BeginPage() {
    return Update(std::min(m_page + 1, m_pageCount));
}

bool PrintProgress::BeginSending() {
    return Update(m_pageCount + 1);
}

bool PrintProgress::Update(UINT page) {
    const HWND window = m_page.exchange(page) == page ? nullptr : m_window.load();
    if (window)
        PostMessageW(window, kShowMessage, 0, 0);
    return !m_cancelled;
}

void PrintProgress::RunWindow(POINT centre) {
    if (WaitForSingleObject(m_ended.get(), kGraceTime) != WAIT_TIMEOUT)
        return;
    GetUiLanguage().Apply();
    DialogBoxIndirectW(MakeTemplate(), nullptr, [&](HWND dialog, UINT message, WPARAM wParam, LPARAM) {
        return OnMessage(dialog, message, wParam, centre);
    });
}

INT_PTR PrintProgress::OnMessage(HWND dialog, UINT message, WPARAM wParam, POINT centre) {
    switch (message) {
    case WM_INITDIALOG:
        Centre(dialog, centre);
        SendDlgItemMessageW(dialog, kBar, PBM_SETRANGE32, 0, m_pageCount);
        Show(dialog);
        m_window = dialog;
        // The job may have ended before it could see the window.
        if (WaitForSingleObject(m_ended.get(), 0) != WAIT_TIMEOUT)
            EndDialog(dialog, IDOK);
        return TRUE;
    case WM_COMMAND:
        if (LOWORD(wParam) == IDCANCEL) {
            m_cancelled = true;
            EnableWindow(GetDlgItem(dialog, IDCANCEL), FALSE);
            Show(dialog);
        }
        return TRUE;
    case kShowMessage: Show(dialog); return TRUE;
    case kEndMessage: EndDialog(dialog, IDOK); return TRUE;
    default: return FALSE;
    }
}

void PrintProgress::Show(HWND dialog) const {
    const UINT page = m_page;
    const std::wstring text =
        m_cancelled ? LoadStringResource(PrinterText::kCancelling)
        : page > m_pageCount
            ? LoadStringResource(PrinterText::kSending)
            : FillStringResource(PrinterText::kPageOfPages,
                                 {{L"{page}", std::to_wstring(page)}, {L"{count}", std::to_wstring(m_pageCount)}});
    SetDlgItemTextW(dialog, kText, text.c_str());
    SendDlgItemMessageW(dialog, kBar, PBM_SETPOS, std::min(page, m_pageCount), 0);
}
