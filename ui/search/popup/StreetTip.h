#pragma once

#include "ui/search/popup/VeskPopupCtrl.h"

#include <cstdint>

namespace XTPExt {
class VeskCommandBars;
}

/// What a street that was taken from the list offers: a space after it lists its houses. A tip beside the list says so.
class StreetTip {
public:
    explicit StreetTip(XTPExt::VeskCommandBars& bars);

    /// Of the row that was last made current; any other than a street's offers nothing.
    void OnRowChosen(const IPopupCtrlItem& row);
    /// The row of the street whose houses the text asks for, or 0. Either way the offer ends.
    std::uint32_t TakeStreet(const std::wstring& text);

    /// Shows the tip if a street is current in the open list, but not among its own houses; else hides it.
    void Update(const VeskPopupCtrl& control) const;
    void Hide(const VeskPopupCtrl& control) const;

private:
    std::weak_ptr<XTPExt::VeskCommandBars> m_bars;
    std::uint32_t m_street = 0;
    std::wstring m_streetText;
    bool m_listsHouses = false;
};
