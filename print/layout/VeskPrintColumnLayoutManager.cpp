#include "print/layout/VeskPrintColumnLayoutManager.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "print/layout/ColumnFlow.h"
#include "print/layout/PaperLengths.h"

#include <algorithm>

namespace {

constexpr int kColumnGap = 1000;
constexpr int kRowGap = 200;

/// False, with nothing placed, when no element fits into a column.
bool PlaceInGrid(PagePlacer& placer, int columnCount) {
    const int gap = VeskPrintColumnLayoutManager::GetColumnGap(placer.GetDC());
    const int room = Width(placer.GetFree()) - (columnCount - 1) * gap;
    const ColumnGrid grid{columnCount, room / columnCount, gap};

    const std::span elements(placer.GetBody());
    std::vector<bool> fits;
    for (const PrintElementPtr& element : elements)
        fits.push_back(element->GetWidth(placer.GetDC(), room) <= grid.width);
    if (!fits.empty() && std::ranges::count(fits, true) == 0)
        return false;

    for (std::size_t from = 0; from < elements.size();) {
        if (!fits[from]) {
            placer.PlaceAcross(elements[from++]);
            continue;
        }
        const std::size_t end = std::find(fits.begin() + from, fits.end(), false) - fits.begin();
        PlaceInColumns(placer, elements.subspan(from, end - from), grid);
        from = end;
    }
    return true;
}

} // namespace

int VeskPrintColumnLayoutManager::GetColumnGap(HDC dc) {
    return HundredthsToDots(kColumnGap, GetDeviceCaps(dc, LOGPIXELSX));
}

std::shared_ptr<const IPrintTaskLayout>
VeskPrintColumnLayoutManager::Place(const Private::IPrintElementContainerInt& container, HDC dc,
                                    const IPrintPageMeasurer& measurer) {
    for (; m_columnCount > 1; --m_columnCount) {
        PagePlacer placer(container, dc, measurer, kRowGap);
        if (PlaceInGrid(placer, m_columnCount))
            return placer.Finish();
    }
    return VeskPrintSimpleLayoutManager::Place(container, dc, measurer);
}
