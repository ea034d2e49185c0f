#include "plugins/layers/frame/TimeFilter.h"

#include "platform/drawing/Objects.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/LinkLabel.h"
#include "platform/windows/Menus.h"
#include "plugins/layers/document/Moments.h"
#include "plugins/layers/forms/Background.h"
#include "plugins/layers/text/TTimeForm.h"

#include <cmath>

namespace LumoLayer {
namespace {

constexpr COLORREF kPanelColour = 11583728;
constexpr int kGap = 4;

HFONT MakeSmallFont() {
    NONCLIENTMETRICSW metrics{.cbSize = sizeof metrics, .lfMenuFont = {}, .lfMessageFont = {}};
    SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    metrics.lfMessageFont.lfHeight = -12;
    return CreateFontIndirectW(&metrics.lfMessageFont);
}

int WidthOf(HWND control, HFONT font) {
    const std::wstring text = GetWindowTextW(control);
    const HDC dc = GetDC(control);
    const HGDIOBJ before = SelectObject(dc, font);
    SIZE size{};
    GetTextExtentPoint32W(dc, text.c_str(), static_cast<int>(text.size()), &size);
    SelectObject(dc, before);
    ReleaseDC(control, dc);
    return size.cx + 2 * kGap;
}

} // namespace

TimeFilter::TimeFilter(TLayerSession& session, HWND parent, std::function<void()> onShown)
    : m_session(session), m_onShown(std::move(onShown)), m_background(CreateSolidBrush(kPanelColour)),
      m_font(MakeSmallFont()) {
    Create({.style = WS_CHILD | WS_CLIPCHILDREN, .exStyle = WS_EX_CONTROLPARENT, .parent = parent});
    m_caption = MakeControl(WC_STATIC, SS_CENTERIMAGE, 0, L"");
    lbTime = MakeControl(WC_LINK, WS_TABSTOP, muInterval, L"");
    m_reset = MakeControl(WC_LINK, WS_TABSTOP, lbTimeReset, L"Сбросить");
    m_hints.emplace(Handle());
    m_hints->SetHint(lbTime, L"Указать интервал");
    m_hints->SetHint(m_reset, L"Сбросить фильтр");
}

TimeFilter::~TimeFilter() {
    Destroy();
    DeleteObject(m_background);
    DeleteObject(m_font);
}

HWND TimeFilter::MakeControl(const wchar_t* className, DWORD style, int id, const wchar_t* text) const {
    const HWND control = CreateWindowExW(0, className, text, WS_CHILD | WS_VISIBLE | style, 0, 0, 0, 0, Handle(),
                                         reinterpret_cast<HMENU>(static_cast<INT_PTR>(id)), nullptr, nullptr);
    SendMessageW(control, WM_SETFONT, reinterpret_cast<WPARAM>(m_font), TRUE);
    return control;
}

LRESULT TimeFilter::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE: Place(); break;
    case WM_COMMAND: OnCommand(LOWORD(wParam)); return 0;
    case WM_CTLCOLORSTATIC: return reinterpret_cast<LRESULT>(m_background);
    case WM_PAINT: PaintBackground(Handle(), m_background); return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

/// The caption, the interval if there is one, and at the right edge the way out. An interval that takes all the room
/// says enough by itself.
void TimeFilter::Place() const {
    RECT client;
    GetClientRect(Handle(), &client);
    const int reset = client.right - WidthOf(m_reset, m_font);
    int caption = reset;
    if (!GetWindowTextW(lbTime).empty()) {
        const int wanted = WidthOf(m_caption, m_font);
        caption = wanted + WidthOf(lbTime, m_font) <= reset ? wanted : 0;
    }
    MoveWindow(m_caption, kGap, 0, std::max(0, caption - kGap), client.bottom, true);
    MoveWindow(lbTime, caption, 0, reset - caption, client.bottom, true);
    MoveWindow(m_reset, reset, 0, client.right - reset, client.bottom, true);
}

void TimeFilter::ShowMenu(const RECT& button) {
    const auto checked = [](bool on) { return MF_STRING | (on ? MF_CHECKED : 0); };
    const HMENU menu = CreatePopupMenu();
    AppendMenuW(menu, checked(m_session.Document->FNowFilter), muCurrTime, L"Фильтровать по текущему времени");
    AppendMenuW(menu, checked(m_session.Document->FRangeFilter), muInterval, L"Указать свой временной интервал");
    const TPMPARAMS below{sizeof below, button};
    const int command =
        TrackPopupMenuEx(menu, TPM_RETURNCMD | TPM_NONOTIFY, button.left, button.bottom, Handle(), &below);
    DestroyMenu(menu);
    OnCommand(command);
}

void TimeFilter::OnCommand(int command) {
    if (m_session.Closing)
        return;
    switch (command) {
    case muCurrTime: return SwitchNow();
    case muInterval: return AskInterval();
    case lbTimeReset: return Reset();
    }
}

void TimeFilter::SwitchNow() {
    TUIDocument& document = *m_session.Document;
    document.FNowFilter = !document.FNowFilter;
    document.FRangeFilter = false;
    ShowMode(document.FNowFilter ? Mode::Now : Mode::None);
    m_session.Map.Invalidate(true);
}

void TimeFilter::AskInterval() {
    const std::shared_ptr<TUIDocument> document = m_session.Document;
    const DATE start = document->FRangeFilter ? document->FBegin : std::floor(Now());
    const DATE end = document->FRangeFilter ? document->FEnd : start + 1;
    TTimeForm form;
    if (!form.EditFilter(Handle(), FullDayChoice, start, end) || m_session.Closing)
        return;

    document->FNowFilter = false;
    document->FRangeFilter = true;
    document->FBegin = form.Start;
    document->FEnd = form.End;
    ShowMode(Mode::Interval);
    m_session.Map.Invalidate(true);
}

void TimeFilter::Reset() {
    m_session.Document->FNowFilter = false;
    m_session.Document->FRangeFilter = false;
    ShowMode(Mode::None);
    m_session.Map.Invalidate(true);
}

void TimeFilter::UpdateTimePanel() {
    const TUIDocument& document = *m_session.Document;
    if (document.FRangeFilter)
        ShowMode(Mode::Interval);
    else
        ShowMode(document.FNowFilter && m_session.TimeSpanCount > 0 ? Mode::Now : Mode::None);
}

void TimeFilter::ShowMode(Mode mode) {
    const TUIDocument& document = *m_session.Document;
    const bool isInterval = mode == Mode::Interval;
    const std::wstring interval =
        isInterval ? L"с " + DateTimeText(document.FBegin) + L" по " + DateTimeText(document.FEnd) : L"";
    SetWindowTextW(m_caption, isInterval ? L"Показывать" : L"Фильтровать по текущему времени");
    SetWindowTextW(lbTime, interval.c_str());
    ShowWindow(lbTime, isInterval ? SW_SHOWNA : SW_HIDE);
    Place();
    ShowWindow(Handle(), mode == Mode::None ? SW_HIDE : SW_SHOWNA);
    m_onShown();
}

} // namespace LumoLayer
