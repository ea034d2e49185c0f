#include "plugins/layers/text/THTMLEditFrame.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/LinkLabel.h"
#include "platform/windows/WindowIcons.h"
#include "plugins/layers/document/Moments.h"
#include "plugins/layers/forms/Resources.h"
#include "plugins/layers/text/TTimeForm.h"

#include <boost/algorithm/string.hpp>

#include <cmath>

namespace LumoLayer {
namespace {

enum Control { Editor = 10, lbSetTime, lbResetTime, imgResetTime };

constexpr int kResetIcon = 300;

constexpr int kHeadingHeight = 19;
constexpr int kSpanHeight = 37;
constexpr int kResetWidth = 64;
constexpr int kIconSize = 16;

std::vector<DialogItem> Items(SIZE page) {
    const int bottom = page.cy - kSpanHeight;
    const int iconLeft = page.cx - kIconSize;
    const int resetLeft = iconLeft - kResetWidth;
    return {{WC_STATIC, L" Описание можно вводить в HTML", 0, SS_CENTERIMAGE, 0, 0, page.cx, kHeadingHeight},
            {WC_EDIT, L"", Editor, WS_TABSTOP | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_WANTRETURN, 0,
             kHeadingHeight, page.cx, bottom - kHeadingHeight},
            {WC_LINK, L"", lbSetTime, WS_TABSTOP, 0, bottom + 8, resetLeft, 20},
            {WC_LINK, L"Сбросить", lbResetTime, WS_TABSTOP, resetLeft, bottom + 8, kResetWidth, 20},
            {WC_STATIC, L"", imgResetTime, SS_ICON | SS_NOTIFY, iconLeft, bottom + 10, kIconSize, kIconSize}};
}

TTimeSpan Today() {
    const DATE midnight = std::floor(Now());
    return {true, midnight, midnight + 1};
}

std::optional<TTimeForm::Limit> LimitOf(const TTimeSpan& span) {
    return span.FHasTimeSpan ? std::optional(TTimeForm::Limit{span.FBegin, span.FEnd}) : std::nullopt;
}

} // namespace

THTMLEditFrame::THTMLEditFrame(HWND parent) {
    RECT page{};
    GetClientRect(parent, &page);
    CreatePage(Items({page.right, page.bottom}), parent);
}

void THTMLEditFrame::Load(const TUIProxy& proxy) {
    SetText(Editor, proxy.FDescription);
    m_parentSpan = {proxy.FAncestorHasSpan, proxy.FLowerLimit, proxy.FUpperLimit};
    m_childSpan = {proxy.FChildHasSpan, proxy.FChildrenBegin, proxy.FChildrenEnd};
    ShowSpan(proxy);
}

void THTMLEditFrame::Store(TUIProxy& proxy) const {
    // As documents have their lines
    proxy.FDescription.Set(boost::replace_all_copy(Text(Editor), L"\r\n", L"\n"));
    static_cast<TTimeSpan&>(proxy) = m_span;
}

INT_PTR THTMLEditFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG)
        SendMessageW(Item(imgResetTime), STM_SETIMAGE, 0,
                     reinterpret_cast<LPARAM>(LoadSharedIcon(Module(), kResetIcon)));
    if (message == WM_SETCURSOR && reinterpret_cast<HWND>(wParam) == Item(imgResetTime)) {
        SetCursor(LoadCursorW(nullptr, IDC_HAND));
        return TRUE;
    }
    return Form::OnMessage(message, wParam, lParam);
}

void THTMLEditFrame::OnCommand(int id, int event) {
    if (id == lbSetTime && event == BN_CLICKED)
        lbSetTimeClick();
    else if ((id == lbResetTime || id == imgResetTime) && event == BN_CLICKED)
        ShowSpan({});
}

void THTMLEditFrame::ShowSpan(const TTimeSpan& span) {
    m_span = span.FHasTimeSpan ? span : TTimeSpan();
    SetText(lbSetTime, m_span.FHasTimeSpan ? L"С " + DateTimeText(m_span.FBegin) + L" по " + DateTimeText(m_span.FEnd)
                                           : L"Указать время");
    Show(lbResetTime, m_span.FHasTimeSpan);
    Show(imgResetTime, m_span.FHasTimeSpan);
}

void THTMLEditFrame::lbSetTimeClick() {
    TTimeForm form;
    form.Parent = LimitOf(m_parentSpan);
    form.Children = LimitOf(m_childSpan);
    const TTimeSpan today = Today();
    const TTimeSpan* const spans[] = {&m_span, &m_parentSpan, &m_childSpan, &today};
    const TTimeSpan& shown = **std::ranges::find_if(spans, [](const TTimeSpan* span) { return span->FHasTimeSpan; });

    const HWND owner = GetAncestor(Handle(), GA_ROOT);
    // The city may close meanwhile.
    if (form.EditSpan(owner, FullDayChoice, shown.FBegin, shown.FEnd) && Handle())
        ShowSpan({true, form.Start, form.End});
}

} // namespace LumoLayer
