#include "platform/html/layout/Slice.h"

#include <algorithm>
#include <functional>

namespace Platform::Html {

Cutter::Cutter(std::vector<Band> bands) : m_bands(std::move(bands)) {
    std::ranges::sort(m_bands, std::greater(), &Band::top);
}

int Cutter::CutNear(int wanted, int pageTop) const {
    for (const bool textOnly : {false, true}) {
        if (const int cut = CleanCut(wanted, pageTop, textOnly); cut > pageTop)
            return cut;
    }
    return wanted;
}

int Cutter::CleanCut(int wanted, int pageTop, bool textOnly) const {
    int cut = wanted;
    for (const Band& band : m_bands) {
        const bool fitsOnPage = band.bottom - band.top <= wanted - pageTop;
        const bool counts = band.isText || (!textOnly && (fitsOnPage || band.top > pageTop));
        if (counts && band.top < cut && band.bottom > cut)
            cut = band.top;
    }
    return cut;
}

int Cutter::NextTop(const Slice& page) const {
    int top = page.bottom;
    for (const Band& band : m_bands) {
        if (band.isText && band.top > page.top && band.bottom > page.bottom)
            top = std::min(top, band.top);
    }
    return top;
}

} // namespace Platform::Html
