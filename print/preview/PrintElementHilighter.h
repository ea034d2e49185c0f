#pragma once

#include "platform/windows/WindowObject.h"
#include "print/elements/IPrintElement.h"

#include <optional>
#include <vector>

class VeskPrintPreviewView;

/// Outlines print elements on the page that the preview shows. Each outline fades away within two seconds.
class PrintElementHilighter final : public WindowObject {
public:
    using LayoutSource = std::shared_ptr<Private::IPrintElementLayoutManagerInt>;

    explicit PrintElementHilighter(VeskPrintPreviewView& view);

    /// All places of the element, which the layout source knows. It replaces the element's other outlines.
    void Highlight(LayoutSource layoutSource, const VeskHidden::IPrintElement* element, COLORREF colour);
    /// One rectangle of the page that belongs to the element.
    void HighlightRect(LayoutSource layoutSource, const VeskHidden::IPrintElement* element, const RECT& rect,
                       COLORREF colour);
    void RemoveRect(const VeskHidden::IPrintElement* element, const RECT& rect);
    void Remove(const VeskHidden::IPrintElement* element);
    void RemoveAll();

    /// Drops what has faded away, and stops the timer when nothing is left.
    void Expire();
    /// Repaints the preview until then.
    void StartTimer();

    /// Draws over the page; `dc` is the preview window's.
    void Paint(HDC dc);

private:
    struct Entry {
        LayoutSource layoutSource;
        const VeskHidden::IPrintElement* element;
        DWORD start;
        COLORREF colour;
        std::optional<RECT> rect;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    /// On the page shown. An element that has no place at all fades at once.
    std::vector<RECT> FindPlaces(Entry& entry) const;

    VeskPrintPreviewView& m_view;
    std::vector<Entry> m_entries;
    bool m_timerRunning = false;
};
