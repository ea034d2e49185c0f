#include "print/layout/VeskPrintSimpleLayoutManager.h"

#include "platform/Rect.h"
#include "print/layout/PagePlacer.h"

namespace {

constexpr int kGap = 500;

class FixedMeasurer final : public IPrintPageMeasurer {
public:
    FixedMeasurer(const RECT& pageRect, const RECT& firstPageRect)
        : m_pageRect(pageRect), m_firstPageRect(firstPageRect) {}

    RECT GetPageRect(int page) const override {
        return page == 1 && !IsRectEmpty(&m_firstPageRect) ? m_firstPageRect : m_pageRect;
    }

private:
    const RECT m_pageRect;
    const RECT m_firstPageRect;
};

} // namespace

std::shared_ptr<const IPrintTaskLayout>
IPrintTaskLayoutManager::Place(const Private::IPrintElementContainerInt& container, HDC dc, const RECT& pageRect,
                               const RECT& firstPageRect) {
    return Place(container, dc, FixedMeasurer(pageRect, firstPageRect));
}

std::shared_ptr<const IPrintTaskLayout>
VeskPrintSimpleLayoutManager::Place(const Private::IPrintElementContainerInt& container, HDC dc,
                                    const IPrintPageMeasurer& measurer) {
    PagePlacer placer(container, dc, measurer, kGap);
    for (const PrintElementPtr& element : placer.GetBody())
        placer.PlaceAcross(element);
    return placer.Finish();
}
