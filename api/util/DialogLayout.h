#pragma once

#include "platform/Types.h"

#include <vector>

// Places the controls of a window relative to each other. The items are usually local objects:
//
//     LayoutList list;
//     LayoutItem label(list, kLabelId, labelSize, POINT{8, 8});
//     LayoutItem field(list, kFieldId, fieldSize, {label, LayoutSide::Below, 4}, {label, LayoutSide::AlignLeft});
//     CollectLayout(list, result);

struct LayoutItem;

/// The items in the order of their making; not owned.
using LayoutList = std::vector<const LayoutItem*>;

enum class LayoutSide { Below, Above, RightOf, LeftOf, AlignRight, AlignLeft, AlignTop, AlignBottom };

struct LayoutAnchor {
    /// Moves the item along one axis. The offset is a gap for the first four sides, and leads right or down otherwise.
    void Apply(LayoutItem& item) const;

    const RECT& reference;
    LayoutSide side;
    int offset = 0;
};

/// The placed rectangle of a control. Each constructor appends the item to the list.
struct LayoutItem : RECT {
    LayoutItem(LayoutList& list, int controlId, SIZE size, POINT position);
    /// Starts at (0, top) before the anchor is applied.
    LayoutItem(LayoutList& list, int controlId, SIZE size, const LayoutAnchor& anchor, int top);
    LayoutItem(LayoutList& list, int controlId, SIZE size, const LayoutAnchor& first, const LayoutAnchor& second);

    int width;
    int height;
    int controlId;
};

struct LayoutResult {
    void Clear();

    std::vector<LayoutItem> items;
    RECT bounds{};
};

/// Replaces the result by copies of the items and the rectangle that covers them.
void CollectLayout(const LayoutList& list, LayoutResult& result);
