#include "ui/frame/view/CriteriaLine.h"

#include "api/util/CriteriaText.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "core/text/Utf8.h"
#include "strings/FrameText.h"
#include "ui/frame/VeskPaintManager.h"

#include <sstream>

namespace {

constexpr int kSidePadding = 12;
constexpr int kTopPadding = 5;
constexpr int kBottomPadding = 6; // with the dividing line
constexpr int kLineHeight = 17;
constexpr int kMostLines = 3;

std::wstring HtmlOf(const std::wstring& description) {
    std::wstring html;
    FormatCriteriaXml(WideToUtf8(description), &html, nullptr, nullptr);
    return html;
}

std::wstring PageOf(const std::wstring& html, COLORREF colour) {
    LOGFONTW font{};
    GetObjectW(GetVeskPaintManager().GetRegularFont(), sizeof font, &font);
    std::wostringstream page;
    page << L"<html style='background-color: transparent; overflow: hidden'>"
         << L"<body style='margin: 0; word-wrap: break-word; font-family: " << font.lfFaceName << L"; font-size: "
         << -font.lfHeight << L"px; line-height: " << kLineHeight << L"px; color: rgb(" << +GetRValue(colour) << L','
         << +GetGValue(colour) << L',' << +GetBValue(colour) << L")'>" << html << L"</body></html>";
    return page.str();
}

} // namespace

CriteriaLine::CriteriaLine(HWND parent, std::function<void()> changed) : m_changed(std::move(changed)) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE, .parent = parent, .className = L"VeskCriteriaLine"}))
        throw std::runtime_error("can't create criteria line");
    Load({});
}

void CriteriaLine::SetDescription(const std::wstring& description) {
    Load(description);
    InvalidateRect(Handle(), nullptr, FALSE);
    m_changed();
}

void CriteriaLine::Load(const std::wstring& description) {
    const BarColours& colours = GetVeskPaintManager().GetColours();
    const std::wstring invitation = HtmlOf(LoadStringResource(FrameText::kNoCriteria)), html = HtmlOf(description);
    m_html.SetContent(html.empty() || html == invitation ? PageOf(invitation, colours.mutedText)
                                                         : PageOf(html, colours.text));
    m_unwrapped = m_html.ContentSize();
}

int CriteriaLine::GetHeight(int width) {
    const int room = std::max(width - 2 * kSidePadding, 1);
    const int text = (m_unwrapped.cx <= room ? m_unwrapped : m_html.ContentSize(room)).cy;
    return kTopPadding + std::clamp(text, kLineHeight, kMostLines * kLineHeight) + kBottomPadding;
}

LRESULT CriteriaLine::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT)
        return WindowObject::OnMessage(message, wParam, lParam);
    OnPaint();
    return 0;
}

void CriteriaLine::OnPaint() {
    const PaintScope dc(Handle());
    const RECT client = ClientRectOf(Handle());
    const BarColours& colours = GetVeskPaintManager().GetColours();
    FillSolidRect(dc, client, colours.bar);
    FillSolidRect(dc, {0, client.bottom - 1, client.right, client.bottom}, colours.line);
    m_html.Paint(dc, kSidePadding, kTopPadding, client.right - 2 * kSidePadding,
                 client.bottom - kTopPadding - kBottomPadding);
}
