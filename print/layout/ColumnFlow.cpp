#include "print/layout/ColumnFlow.h"

#include "platform/Rect.h"
#include "platform/drawing/DeviceContexts.h"
#include "print/layout/PaperLengths.h"

#include <algorithm>
#include <numeric>

namespace {

// Parts of the free height: columns whose ends differ by less than the first are balanced, and heights that differ by
// less than the second are not told apart.
constexpr int kBalancedPart = 10;
constexpr int kFinestPart = 100;

// Hundredths of a millimetre.

/// An element is not cut for the sake of balance while the columns differ by less.
constexpr int kWorthCutting = 10000;
/// Nor to end on columns that are lower than this.
constexpr int kWorthFilling = 3000;

/// How far the elements are placed: all before `next`, and of `next` the parts that these areas were offered to.
struct Progress {
    std::size_t next = 0;
    std::vector<RECT> areas;
};

struct FilledPage {
    struct Part {
        const VeskHidden::IPrintElement* element;
        RECT used;
        RECT offered;
    };

    std::vector<Part> parts;
    Progress progress;
};

struct Manner {
    bool mayWait; ///< An element may leave a low column for the next page.
    bool mayCut;  ///< Otherwise one that does not fit under another begins in the next column.
};

/// The columns of a page, one after the other.
class Columns {
public:
    Columns(const RECT& area, const ColumnGrid& grid)
        : m_grid(grid), m_top(area.top), m_free{area.left, area.top, area.left + grid.width, area.bottom} {}

    /// Of the current column.
    const RECT& GetFree() const { return m_free; }
    bool IsUntouched() const { return m_free.top == m_top; }
    bool IsFull() const { return m_free.top >= m_free.bottom; }
    void Take(int height) { m_free.top += height; }

    /// False after the last.
    bool Advance() {
        OffsetRect(&m_free, m_grid.width + m_grid.gap, 0);
        m_free.top = m_top;
        return ++m_index < m_grid.count;
    }

private:
    const ColumnGrid& m_grid;
    int m_top;
    RECT m_free;
    int m_index = 0;
};

/// Fills one page after the other. A page is filled first as the elements like it, and then anew where that is better.
/// What is tried, in this order:
///
/// 1. To spare a page: an element may leave the rest of a started page for the next, higher one. It is cut all the same
///    if then all elements end on this page.
/// 2. To balance the last page with whole elements: where its columns end at different heights, they become as low as
///    can be while no further element is cut.
/// 3. To balance it with cuts, if one column is still much longer than another.
class ColumnFlow {
public:
    ColumnFlow(PagePlacer& placer, std::span<const PrintElementPtr> elements, const ColumnGrid& grid)
        : m_placer(placer), m_elements(elements), m_grid(grid) {}

    void Place() {
        if (m_placer.IsPageFull())
            m_placer.StartPage();
        for (Progress progress;; m_placer.StartPage()) {
            const bool mayWait = m_placer.IsNextPageHigher();
            FilledPage page = Fill(progress, FreeHeight(), {mayWait, true});
            if (mayWait && !IsLast(page))
                page = SparePage(progress, std::move(page));
            if (IsLast(page))
                page = Balance(progress, std::move(page));
            for (const auto& [element, used, offered] : page.parts)
                m_placer.Add(element, used, offered);
            if (IsLast(page) || (page.parts.empty() && !mayWait))
                return;
            progress = std::move(page.progress);
        }
    }

private:
    int ToDots(int hundredths) const {
        return HundredthsToDots(hundredths, GetDeviceCaps(m_placer.GetDC(), LOGPIXELSY));
    }
    int FreeHeight() const { return Height(m_placer.GetFree()); }
    bool IsLast(const FilledPage& page) const { return page.progress.next == m_elements.size(); }

    /// On columns of that height.
    FilledPage Fill(const Progress& from, int height, Manner manner) const {
        RECT area = m_placer.GetFree();
        area.bottom = area.top + height;
        Columns columns(area, m_grid);
        FilledPage page{{}, from};
        while (!IsLast(page) && PlaceNext(page, columns, manner)) {
            ++page.progress.next;
            page.progress.areas.clear();
        }
        return page;
    }

    /// False when the columns end before the element does.
    bool PlaceNext(FilledPage& page, Columns& columns, Manner manner) const {
        auto& [next, areas] = page.progress;
        for (auto job = Resume(page.progress); job;) {
            if (columns.IsFull() && !columns.Advance())
                return false;
            if (columns.IsUntouched() && !manner.mayWait)
                job->BeginAnywhere();
            const RECT offered = columns.GetFree();
            const RECT used = job->MeasurePart(m_placer.GetDC(), offered);
            const bool hasMore = job->HasMore();
            if (hasMore && !manner.mayCut && areas.empty() && !columns.IsUntouched()) {
                job = Resume(page.progress);
            } else if (!IsRectEmpty(&used)) {
                page.parts.push_back({m_elements[next].get(), used, offered});
                areas.push_back(offered);
                columns.Take(Height(used) + m_placer.GetGap());
            }
            if (!hasMore)
                break;
            if (!columns.Advance())
                return false;
        }
        return true;
    }

    std::shared_ptr<VeskHidden::IElementPrintJob> Resume(const Progress& progress) const {
        auto job = m_elements[progress.next]->CreatePrintJob(m_placer.GetDC());
        for (const RECT& area : progress.areas) {
            job->BeginAnywhere();
            job->MeasurePart(m_placer.GetDC(), area);
        }
        return job;
    }

    /// Cuts elements that would wait for the next page if all then end on this one.
    FilledPage SparePage(const Progress& from, FilledPage page) const {
        if (FreeHeight() < ToDots(kWorthFilling))
            return page;
        FilledPage whole = Fill(from, FreeHeight(), {false, true});
        return IsLast(whole) ? whole : page;
    }

    /// Elements are moved whole, and cut only where that spares a long column.
    FilledPage Balance(const Progress& from, FilledPage page) const {
        if (Difference(page) >= FreeHeight() / kBalancedPart)
            page = Lower(from, std::move(page), false);
        if (Difference(page) > ToDots(kWorthCutting))
            page = Lower(from, std::move(page), true);
        return page;
    }

    /// Between the ends of the longest and the shortest column.
    int Difference(const FilledPage& page) const {
        const RECT& free = m_placer.GetFree();
        std::vector<int> ends(m_grid.count, free.top);
        for (const auto& [element, used, offered] : page.parts) {
            int& end = ends[(offered.left - free.left) / (m_grid.width + m_grid.gap)];
            end = std::max<int>(end, used.bottom);
        }
        const auto [shortest, longest] = std::ranges::minmax(ends);
        return longest - shortest;
    }

    /// The same elements on the lowest columns that hold them all; the page as it is when there are none.
    FilledPage Lower(const Progress& from, FilledPage page, bool mayCut) const {
        int tooLow = 0;
        int enough = FreeHeight();
        while (enough - tooLow > std::max(1, FreeHeight() / kFinestPart)) {
            const int height = std::midpoint(tooLow, enough);
            // An element that is cut already would wait for ever on lower columns.
            FilledPage lower = Fill(from, height, {mayCut, mayCut});
            const bool fits = IsLast(lower) && (mayCut || lower.parts.size() <= page.parts.size());
            (fits ? enough : tooLow) = height;
            if (fits)
                page = std::move(lower);
        }
        return page;
    }

    PagePlacer& m_placer;
    const std::span<const PrintElementPtr> m_elements;
    const ColumnGrid& m_grid;
};

} // namespace

void PlaceInColumns(PagePlacer& placer, std::span<const PrintElementPtr> elements, const ColumnGrid& grid) {
    ColumnFlow(placer, elements, grid).Place();
}
