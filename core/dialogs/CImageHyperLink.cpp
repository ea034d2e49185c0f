#include "core/dialogs/CImageHyperLink.h"

#include "core/drawing/DCFontScope.h"
#include "core/drawing/LoadImage.h"
#include "core/drawing/WindowPainting.h"
#include "core/registry/RegistryRead.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "platform/programs/Shell.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "platform/windows/ToolTips.h"

#include <cwchar>

namespace VeskUtil {

struct CImageHyperLink::Piece {
    std::wstring text;
    bool isLink = true;
    unsigned fontStyle = 0;
    UINT format = 0;
    RECT rect{};
};

namespace {

constexpr int kImageGap = 5;
constexpr INT_PTR kLastShellError = 32;
constexpr std::wstring_view kOpeningTag = L"<A>";
constexpr std::wstring_view kClosingTag = L"</A>";

/// Stored as "R,G,B".
COLORREF ReadAnchorColour(const wchar_t* name, COLORREF fallback) try {
    const VeskCommon::RegistryRead key(HKEY_CURRENT_USER, L"Software\\Microsoft\\Internet Explorer\\Settings");
    BYTE red = 0, green = 0, blue = 0;
    const bool isColour = std::swscanf(key.GetString(name).c_str(), L"%hhu,%hhu,%hhu", &red, &green, &blue) == 3;
    return isColour ? RGB(red, green, blue) : fallback;
} catch (const std::runtime_error&) {
    return fallback;
}

std::shared_ptr<fipWinImage> MakeGreyCopy(const fipWinImage& source) {
    const auto grey = std::make_shared<fipWinImage>(source);
    grey->convertTo32Bits();
    for (unsigned row = 0; row < grey->getHeight(); ++row)
        for (RGBQUAD& pixel : grey->Pixels(row)) {
            const auto light = static_cast<BYTE>(
                std::lround(0.2126 * pixel.rgbRed + 0.7152 * pixel.rgbGreen + 0.0722 * pixel.rgbBlue));
            pixel = {light, light, light, pixel.rgbReserved};
        }
    return grey;
}

/// A control's context, with its font selected.
class ControlDC {
public:
    explicit ControlDC(HWND control) : m_dc(GetDC(nullptr)) {
        SelectObject(m_dc, reinterpret_cast<HFONT>(SendMessageW(control, WM_GETFONT, 0, 0)));
    }
    ControlDC(const ControlDC&) = delete;
    ControlDC& operator=(const ControlDC&) = delete;
    ~ControlDC() { ReleaseDC(nullptr, m_dc); }

    operator HDC() const { return m_dc; }

private:
    HDC m_dc;
};

} // namespace

CImageHyperLink::CImageHyperLink() = default;

CImageHyperLink::~CImageHyperLink() {
    DestroyWindow(m_toolTip);
}

bool CImageHyperLink::SubclassWindow(HWND control) {
    if (!IsWindow(control) || !WindowObject::SubclassWindow(control))
        return false;

    SetWindowLongPtrW(control, GWL_STYLE, GetWindowLongPtrW(control, GWL_STYLE) | SS_NOTIFY | WS_TABSTOP);
    m_visited = m_hovered = false;
    SetColors(ReadAnchorColour(L"Anchor Color", m_linkColour),
              ReadAnchorColour(L"Anchor Color Visited", m_visitedColour));
    UpdateToolTip();
    return true;
}

bool CImageHyperLink::SubclassCommandLink(HWND control, std::function<void()> onClick) {
    if (!SubclassWindow(control))
        return false;

    SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON);
    SetColors(RGB(0, 107, 197), RGB(0, 141, 223));
    SetHoverColor(RGB(240, 0, 0));
    m_command = std::move(onClick);
    return true;
}

void CImageHyperLink::SetLabel(const std::wstring& label) {
    SetWindowTextW(Handle(), label.c_str());
}

void CImageHyperLink::SetHyperLink(const std::wstring& target) {
    m_target = target;
    SetToolTipText(target);
    Repaint();
}

void CImageHyperLink::SetToolTipText(const std::wstring& text) {
    m_toolTipText = text;
    UpdateToolTip();
}

void CImageHyperLink::SetHyperLinkExtendedStyle(DWORD style) {
    m_style = style;
    UpdateToolTip();
    Repaint();
}

void CImageHyperLink::SetColors(COLORREF link, COLORREF visited) {
    m_linkColour = link;
    m_visitedColour = visited;
    Repaint();
}

bool CImageHyperLink::SetImage(UINT resource) {
    m_image = LoadImageFromMemory(Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(resource), L"PNG"));
    m_disabledImage.reset();
    Repaint();
    return HasImage();
}

std::optional<SIZE> CImageHyperLink::GetIdealSize() const {
    if (!Handle())
        return std::nullopt;
    RECT bounds{};
    for (const Piece& piece : LayOutLabel(ControlDC(Handle())))
        UnionRect(&bounds, &bounds, &piece.rect);
    return IsRectEmpty(&bounds) ? std::nullopt : std::optional(SIZE{Width(bounds), Height(bounds)});
}

LRESULT CImageHyperLink::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isActionKey = wParam == VK_RETURN || wParam == VK_SPACE;
    switch (message) {
    case WM_PAINT: OnPaint(); return 0;
    case WM_GETDLGCODE: return isActionKey ? DLGC_WANTALLKEYS : 0;
    case WM_MOUSEMOVE: SetHovered(IsHit(PointFromLParam(lParam))); return 0;
    case WM_MOUSELEAVE: SetHovered(false); return 0;
    case WM_LBUTTONUP: OnButtonUp(PointFromLParam(lParam)); return 0;
    case WM_DESTROY: DestroyWindow(std::exchange(m_toolTip, nullptr)); break;

    case WM_SETCURSOR:
        if (!m_hovered)
            break;
        SetCursor(LoadCursorW(nullptr, IDC_HAND));
        return TRUE;

    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (IsHit(PointFromLParam(lParam))) {
            SetFocus(Handle());
            SetCapture(Handle());
        }
        return 0;

    case WM_KEYDOWN:
        if (!isActionKey)
            break;
        Navigate();
        return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void CImageHyperLink::OnPaint() {
    const PaintScope dc(Handle());
    const RECT client = ClientRectOf(Handle());
    SelectObject(dc, reinterpret_cast<HFONT>(SendMessageW(Handle(), WM_GETFONT, 0, 0)));
    SetTextColor(dc, GetSysColor(IsWindowEnabled(Handle()) ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    const LRESULT brush = SendMessageW(GetParent(Handle()), WM_CTLCOLORSTATIC, reinterpret_cast<WPARAM>(HDC{dc}),
                                       reinterpret_cast<LPARAM>(Handle()));
    FillRect(dc, &client, brush ? reinterpret_cast<HBRUSH>(brush) : GetSysColorBrush(COLOR_BTNFACE));
    SetBkMode(dc, TRANSPARENT);

    if (HasImage())
        GetShownImage().draw(dc, GetImageRect());

    for (Piece& piece : LayOutLabel(dc)) {
        DCFontScope font(dc);
        font.AddStyle(piece.fontStyle);
        if (piece.isLink)
            font.SetTextColor(GetLinkColour());
        DrawTextW(font.Apply(), piece.text.c_str(), -1, &piece.rect, piece.format);
        if (piece.isLink && GetFocus() == Handle())
            DrawFocusRect(dc, &piece.rect);
    }
}

void CImageHyperLink::OnButtonUp(POINT point) {
    if (GetCapture() != Handle())
        return;
    ReleaseCapture();
    if (!IsHit(point))
        return;

    // Copies, which outlive the link.
    if (const ClickHandler handler = m_clickHandler)
        handler(std::wstring(m_target));
    else
        Navigate();
}

void CImageHyperLink::SetHovered(bool hovered) {
    if (hovered) {
        SetCursor(LoadCursorW(nullptr, IDC_HAND));
        const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, Handle()};
        TrackMouseEvent(&request);
    }
    if (std::exchange(m_hovered, hovered) != hovered && Has(HLINK_UNDERLINEHOVER))
        Repaint();
}

void CImageHyperLink::Navigate() {
    // A copy, which outlives the link.
    if (const auto command = m_command)
        return command();

    const HWND control = Handle();
    const auto id = static_cast<UINT_PTR>(GetDlgCtrlID(control));
    if (Has(HLINK_NOTIFYBUTTON)) {
        const NMHDR header{control, id, NM_CLICK};
        SendMessageW(GetParent(control), WM_NOTIFY, id, reinterpret_cast<LPARAM>(&header));
    } else if (Has(HLINK_COMMANDBUTTON)) {
        SendMessageW(GetParent(control), WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), reinterpret_cast<LPARAM>(control));
    } else {
        const HINSTANCE result = ShellExecuteW(nullptr, L"open", m_target.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
        m_visited |= reinterpret_cast<INT_PTR>(result) > kLastShellError;
        Repaint();
    }
}

COLORREF CImageHyperLink::GetLinkColour() const {
    if (!IsWindowEnabled(Handle()))
        return GetSysColor(COLOR_GRAYTEXT);
    if (m_hovered && Has(HLINK_UNDERLINEHOVER))
        return m_hoverColour;
    return m_visited ? m_visitedColour : m_linkColour;
}

const fipWinImage& CImageHyperLink::GetShownImage() {
    if (IsWindowEnabled(Handle()))
        return *m_image;
    if (!m_disabledImage)
        m_disabledImage = MakeGreyCopy(*m_image);
    return *m_disabledImage;
}

RECT CImageHyperLink::GetImageRect() const {
    if (!HasImage())
        return {};
    const SIZE size = m_image->getSize();
    const bool atRight = Has(HLINK_IMAGERIGHT) && !Has(HLINK_IMAGELEFT);
    const LONG left = atRight ? ClientRectOf(Handle()).right - size.cx : 0;
    return {left, 0, left + size.cx, size.cy};
}

RECT CImageHyperLink::GetTextArea() const {
    RECT area = ClientRectOf(Handle());
    if (HasImage() && Has(HLINK_IMAGELEFT))
        area.left = GetImageRect().right + kImageGap;
    else if (HasImage() && Has(HLINK_IMAGERIGHT))
        area.right = GetImageRect().left;
    return area;
}

std::vector<CImageHyperLink::Piece> CImageHyperLink::LayOutLabel(HDC dc) const {
    const std::wstring text = GetWindowTextW(Handle());
    const std::wstring label = text.empty() ? m_target : text;
    const bool underlined = Has(HLINK_UNDERLINEHOVER) ? m_hovered : !Has(HLINK_NOTUNDERLINED);
    const unsigned linkFont =
        (underlined ? DCFontScope::Underline : 0u) | (Has(HLINK_USETAGSBOLD) ? DCFontScope::Bold : 0u);
    const LONG_PTR style = GetWindowLongPtrW(Handle(), GWL_STYLE);
    const UINT alignment = style & SS_CENTER ? DT_CENTER : style & SS_RIGHT ? DT_RIGHT : DT_LEFT;

    std::vector<Piece> pieces{{label, true, linkFont, DT_NOPREFIX | DT_WORDBREAK | alignment}};
    const std::size_t opening = label.find(kOpeningTag);
    const std::size_t closing = label.find(kClosingTag, opening);
    if (Has(HLINK_USETAGS) && closing != label.npos) {
        constexpr UINT kOneLine = DT_NOPREFIX | DT_SINGLELINE;
        const std::size_t first = opening + kOpeningTag.size();
        pieces = {{label.substr(0, opening), false, 0, kOneLine},
                  {label.substr(first, closing - first), true, linkFont, kOneLine},
                  {label.substr(closing + kClosingTag.size()), false, 0, kOneLine}};
    }
    std::erase_if(pieces, [](const Piece& piece) { return piece.text.empty(); });

    RECT area = GetTextArea();
    for (Piece& piece : pieces) {
        DCFontScope font(dc);
        font.AddStyle(piece.fontStyle);
        piece.rect = area;
        DrawTextW(font.Apply(), piece.text.c_str(), -1, &piece.rect, piece.format | DT_CALCRECT);

        const int spare = Width(area) - Width(piece.rect);
        OffsetRect(&piece.rect, piece.format & DT_CENTER ? spare / 2 : piece.format & DT_RIGHT ? spare : 0, 0);
        area.left = piece.rect.right;
    }
    return pieces;
}

RECT CImageHyperLink::GetLinkRect() const {
    for (const Piece& piece : LayOutLabel(ControlDC(Handle())))
        if (piece.isLink)
            return piece.rect;
    return {};
}

bool CImageHyperLink::IsHit(POINT point) const {
    const RECT link = GetLinkRect();
    const RECT image = GetImageRect();
    return PtInRect(&link, point) || PtInRect(&image, point);
}

void CImageHyperLink::UpdateToolTip() {
    DestroyWindow(std::exchange(m_toolTip, nullptr));
    if (!Handle() || m_toolTipText.empty() || Has(HLINK_NOTOOLTIP))
        return;

    m_toolTip = CreateWindowExW(0, TOOLTIPS_CLASS, nullptr, WS_POPUP, 0, 0, 0, 0, Handle(), nullptr, nullptr, nullptr);
    const TOOLINFOW tool{TTF_IDISHWND | TTF_SUBCLASS, Handle(), reinterpret_cast<UINT_PTR>(Handle()), {},
                         m_toolTipText.c_str(),       nullptr};
    SendMessageW(m_toolTip, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
}

void CImageHyperLink::Repaint() const {
    if (Handle())
        InvalidateRect(Handle(), nullptr, TRUE);
}

} // namespace VeskUtil
