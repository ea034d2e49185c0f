#pragma once

#include "platform/Types.h"

// How large a suggestion list is, and where it opens. All sizes are those of the window, with its border.

class IVeskPopupCtrlResizeStrategy {
public:
    virtual ~IVeskPopupCtrlResizeStrategy() = default;

    /// The size that a list gets when it needs that one.
    virtual SIZE GetSize(SIZE needed) const = 0;
};

/// Grows from a minimum to a maximum in steps, so that the list does not change its width at every key. A value of 0 is
/// no limit, or no step; signs are ignored.
class VeskPopupCtrlGrowSizeStrategy final : public IVeskPopupCtrlResizeStrategy {
public:
    void SetMinSize(SIZE size);
    void SetMaxSize(SIZE size);
    void SetWidthStep(int step);
    void SetHeightStep(int step);

    SIZE GetSize(SIZE needed) const override;

private:
    struct Side {
        int Fit(int needed) const;

        int minimum = 0;
        int maximum = 0;
        int step = 0;
    };

    Side m_width;
    Side m_height;
};

struct ListPlacement {
    RECT rect{}; ///< Empty when the field is outside the work area.
    bool below = true;
};

/// Under the field and flush with its left edge where there is room, else on the other side, else cut to the larger
/// space. A list that is smaller than it needs to be gets room for its scroll bars. Rectangles are on the screen.
ListPlacement PlaceList(const RECT& field, const RECT& workArea, SIZE needed,
                        const IVeskPopupCtrlResizeStrategy& strategy);
