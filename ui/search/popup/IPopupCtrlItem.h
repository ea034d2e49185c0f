#pragma once

#include "platform/Types.h"

#include <memory>
#include <string>
#include <vector>

/// A row of a suggestion list, which measures and draws itself. The device contexts have the list's font.
class IPopupCtrlItem {
public:
    virtual ~IPopupCtrlItem() = default;

    /// Paints the whole rectangle. `hotOnly`: the row is highlighted, but it is not the current one.
    virtual void Draw(HDC dc, const RECT& rect, bool highlighted, bool hotOnly) = 0;

    /// Without a device context, the size that was measured last.
    virtual SIZE GetSize(HDC dc, bool recalc) = 0;

    /// What goes into the field when the row is taken.
    virtual std::wstring GetText() const = 0;
};

using PopupCtrlItemPtr = std::shared_ptr<IPopupCtrlItem>;
using PopupCtrlItems = std::vector<PopupCtrlItemPtr>;
