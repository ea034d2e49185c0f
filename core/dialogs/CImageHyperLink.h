#pragma once

#include "platform/windows/WindowObject.h"

#include <memory>

class fipWinImage;

// The extended styles of a link
constexpr DWORD HLINK_NOTUNDERLINED = 0x01;
constexpr DWORD HLINK_UNDERLINEHOVER = 0x02; ///< underlined, and in the hover colour, only under the pointer
constexpr DWORD HLINK_COMMANDBUTTON = 0x04;  ///< navigating sends WM_COMMAND to the parent
constexpr DWORD HLINK_NOTIFYBUTTON = 0x0C;   ///< navigating sends WM_NOTIFY with NM_CLICK
constexpr DWORD HLINK_USETAGS = 0x10;        ///< only what stands between "<A>" and "</A>" is the link; on one line
constexpr DWORD HLINK_USETAGSBOLD = 0x30;
constexpr DWORD HLINK_NOTOOLTIP = 0x40;
constexpr DWORD HLINK_IMAGELEFT = 0x80;
constexpr DWORD HLINK_IMAGERIGHT = 0x100;

namespace VeskUtil {

/// Turns a static control into a link, with a picture beside the text if one is set. The control keeps its font and
/// alignment, and becomes a tab stop. For the control's thread.
///
/// A click calls the click handler, or navigates when there is none. Enter and Space always navigate: so that a link
/// works by keyboard too, make it a command button and answer its WM_COMMAND.
class CImageHyperLink final : public WindowObject {
public:
    using ClickHandler = std::function<void(const std::wstring& target)>;

    CImageHyperLink();
    ~CImageHyperLink() override;

    /// The control's text becomes the label, and the user's anchor colours replace those set before. False when it is
    /// no window, or the link has one already.
    bool SubclassWindow(HWND control);
    /// Also makes it a command of its dialog: `onClick` runs at a click and at Enter or Space, and may destroy the
    /// link.
    bool SubclassCommandLink(HWND control, std::function<void()> onClick);

    void SetLabel(const std::wstring& label);
    /// The target is also the tooltip, and stands in for an empty label.
    void SetHyperLink(const std::wstring& target);
    /// An empty text shows no tooltip.
    void SetToolTipText(const std::wstring& text);
    void SetHyperLinkExtendedStyle(DWORD style);
    void SetColors(COLORREF link, COLORREF visited);
    void SetHoverColor(COLORREF hover) { m_hoverColour = hover; }

    /// The handler may destroy the link.
    void SetClickHandler(ClickHandler handler) { m_clickHandler = std::move(handler); }

    /// One of the program's "PNG" resources. False, and no picture, when there is none of that number.
    bool SetImage(UINT resource);
    bool HasImage() const { return m_image != nullptr; }

    /// Of the label, wrapped in the control's width. Nothing without a window or a label.
    std::optional<SIZE> GetIdealSize() const;

private:
    struct Piece;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint();
    void OnButtonUp(POINT point);
    void SetHovered(bool hovered);
    void Navigate();

    bool Has(DWORD style) const { return (m_style & style) == style; }
    COLORREF GetLinkColour() const;
    const fipWinImage& GetShownImage();

    RECT GetImageRect() const;
    RECT GetTextArea() const;
    /// The label's parts in reading order, each with its place.
    std::vector<Piece> LayOutLabel(HDC dc) const;
    RECT GetLinkRect() const;
    bool IsHit(POINT point) const;

    void UpdateToolTip();
    void Repaint() const;

    std::wstring m_target;
    std::wstring m_toolTipText;
    DWORD m_style = 0;
    COLORREF m_linkColour = RGB(0, 0, 255);
    COLORREF m_visitedColour = RGB(128, 0, 128);
    COLORREF m_hoverColour = RGB(155, 155, 155);
    ClickHandler m_clickHandler;
    std::function<void()> m_command;
    std::shared_ptr<fipWinImage> m_image;
    std::shared_ptr<fipWinImage> m_disabledImage;
    HWND m_toolTip = nullptr;
    bool m_visited = false;
    bool m_hovered = false;
};

} // namespace VeskUtil
