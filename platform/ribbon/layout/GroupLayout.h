#pragma once

#include "platform/ribbon/CXTPControls.h"

namespace Platform::Ribbon {

/// The places of a group's controls and captions, as GroupCell describes them. It is good until a control changes.
class GroupLayout {
public:
    /// The options button may be null.
    GroupLayout(HDC dc, const CXTPPaintManager& paint, std::wstring caption, const CXTPControls& controls,
                CXTPControl* optionsButton);

    int GetWidth() const { return m_width; }

    /// Gives the visible controls their rectangles, for a group with this top left corner, and appends them to `shown`.
    void Place(POINT origin, std::vector<CXTPControl*>& shown) const;

    /// The group's caption, and the outer captions of its controls.
    void DrawCaptions(HDC dc, POINT origin) const;

private:
    struct Item {
        CXTPControl* control;
        SIZE size;
        RECT rect{};
        RECT captionRect{};
    };

    struct Row {
        std::vector<Item> items;
        int lines = 1;
    };

    using Stack = std::vector<Row>;

    static std::vector<Row> MakeRows(HDC dc, const CXTPControls& controls);
    static std::vector<Stack> MakeStacks(std::vector<Row> rows);

    /// These return their right edge.
    int ArrangeStack(HDC dc, const Stack& stack, int left);
    int ArrangeRow(HDC dc, const Row& row, POINT origin, int firstCaptionWidth);

    int OuterCaptionWidth(HDC dc, const Item& item) const;
    RECT ToGroup(RECT rect, POINT origin) const;

    const CXTPPaintManager& m_paint;
    std::wstring m_caption;
    CXTPControl* m_optionsButton;
    std::vector<Item> m_items; ///< from the corner of the content
    int m_contentWidth = 0;
    int m_width = 0;
};

} // namespace Platform::Ribbon
