#include "platform/html/layout/Slice.h"

#include <algorithm>
#include <functional>
#include <limits>

namespace Platform::Html {

Cutter::Cutter(std::vector<Band> bands, int end) : m_bands(std::move(bands)), m_end(end) {
    std::ranges::sort(m_bands, std::greater(), &Band::top);
    m_reaches.resize(m_bands.size());
    int reach = std::numeric_limits<int>::min();
    for (std::size_t index = m_bands.size(); index-- > 0;)
        m_reaches[index] = reach = std::max(reach, m_bands[index].bottom);
}

std::size_t Cutter::FirstAbove(int row) const {
    return std::ranges::partition_point(m_bands, [=](const Band& band) { return band.top >= row; }) - m_bands.begin();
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
    for (std::size_t index = FirstAbove(wanted); index < m_bands.size() && m_reaches[index] > cut; ++index) {
        const Band& band = m_bands[index];
        const bool fitsOnPage = band.bottom - band.top <= wanted - pageTop;
        const bool counts = band.isText || (!textOnly && (fitsOnPage || band.top > pageTop));
        if (counts && band.top < cut && band.bottom > cut)
            cut = band.top;
    }
    return cut;
}

int Cutter::NextTop(const Slice& page) const {
    int top = page.bottom;
    for (std::size_t index = FirstAbove(page.bottom); index < m_bands.size() && m_reaches[index] > page.bottom;
         ++index) {
        const Band& band = m_bands[index];
        if (band.isText && band.top > page.top && band.bottom > page.bottom)
            top = band.top;
    }
    return top;
}

} // namespace Platform::Html
