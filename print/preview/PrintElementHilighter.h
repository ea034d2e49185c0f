#pragma once

#include "platform/windows/WindowObject.h"
#include "print/elements/IPrintElement.h"

#include <optional>
#include <vector>

class BaseViewThreadContext;

/// Outlines print elements on the page that the preview shows. Each outline fades away within two seconds.
class PrintElementHilighter final : public WindowObject {
public:
    explicit PrintElementHilighter(BaseViewThreadContext& context);

    /// All places of the element, which the layout source knows. It replaces the element's other outlines.
    void Highlight(std::shared_ptr<Private::IPrintElementLayoutManagerInt> layoutSource,
                   const VeskHidden::IPrintElement* element, COLORREF colour);
    /// One rectangle of the page that belongs to the element.
    void HighlightRect(std::shared_ptr<Private::IPrintElementLayoutManagerInt> layoutSource,
                       const VeskHidden::IPrintElement* element, const RECT& rect, COLORREF colour);
    void RemoveRect(const VeskHidden::IPrintElement* element, const RECT& rect);
    void Remove(const VeskHidden::IPrintElement* element);

    /// Drops what has faded away, and stops the timer when nothing is left.
    void Expire();
    /// Repaints the preview until then.
    void StartTimer();

    /// Draws onto the bitmap of the context.
    void Paint(HDC dc);

private:
    struct Entry {
        std::shared_ptr<Private::IPrintElementLayoutManagerInt> layoutSource;
        const VeskHidden::IPrintElement* element;
        DWORD start;
        COLORREF colour;
        std::optional<RECT> rect;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    BaseViewThreadContext& m_context;
    std::vector<Entry> m_entries;
    bool m_timerRunning = false;
};
