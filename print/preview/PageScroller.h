#pragma once

#include "print/preview/PageNumberTip.h"

class VeskPrintPreviewView;

/// Turns the preview's pages by its scroll bar, on which each page is as high as the window.
class PageScroller {
public:
    explicit PageScroller(VeskPrintPreviewView& view) : m_view(view) {}

    /// For another page, number of pages or height of the window.
    void UpdateBar() const;
    void OnRequest(int request);
    /// Away from the user is back. A message turns one page, however far the wheel has turned.
    void OnWheel(int delta);

    void DrawTip(HDC dc) const { m_tip.Draw(dc); }

private:
    void FollowThumb();

    VeskPrintPreviewView& m_view;
    PageNumberTip m_tip;
};
