#include "ui/search/popup/StreetTip.h"

#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "strings/SearchFieldText.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/search/items/UniSearchItems.h"

namespace {

constexpr int kGap = 4;

/// In the client area of another window.
RECT RectIn(HWND window, HWND other) {
    RECT rect = WindowRectOf(window);
    MapWindowRect(nullptr, other, &rect);
    return rect;
}

} // namespace

StreetTip::StreetTip(XTPExt::VeskCommandBars& bars) : m_bars(bars.GetWeak()) {}

void StreetTip::OnRowChosen(const IPopupCtrlItem& row) {
    const UniSearchItemBase* street = AsStreet(&row);
    m_street = street ? street->GetRowId() : 0;
    m_streetText = row.GetText();
}

std::uint32_t StreetTip::TakeStreet(const std::wstring& text) {
    const std::uint32_t street = std::exchange(m_street, 0);
    m_listsHouses = street != 0 && text == m_streetText + L' ';
    return m_listsHouses ? street : 0;
}

void StreetTip::Update(const VeskPopupCtrl& control) const {
    const auto bars = m_bars.lock();
    const PopupCtrlItemPtr row = control.GetItem(control.GetSelectedIndex());
    if (!bars || m_listsHouses || !control.IsPopupVisible() || !AsStreet(row.get()))
        return Hide(control);

    // A tip stands under its tool, and under the field it would cover the rows. So the tool is beside the list.
    const HWND window = control.Handle();
    const RECT field = RectIn(window, window);
    const RECT list = RectIn(control.GetWindows().list, window);
    const RECT tool{list.right + kGap, field.top, list.right + 2 * kGap, field.bottom};
    bars->GetToolTipContext().ShowTip(window, tool, {}, {}, LoadStringResource(SearchFieldText::kStreetTip));
}

void StreetTip::Hide(const VeskPopupCtrl& control) const {
    if (const auto bars = m_bars.lock())
        bars->GetToolTipContext().CancelTip(control.Handle());
}
