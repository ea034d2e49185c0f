#pragma once

#include <vector>

namespace Platform::Html {

/// The rows of a document that make one printed page.
struct Slice {
    int top;
    int bottom;

    /// Where the page before ended. It lies below `top` when staggered columns left no clean cut: the lines across the
    /// cut were then held back, and this page starts with them.
    int printedUpTo;

    bool ShowsLine(int lineTop, int lineBottom) const {
        return lineBottom > printedUpTo && (lineBottom <= bottom || lineTop <= top);
    }
};

/// Rows that a page should not end within.
struct Band {
    int top;
    int bottom;
    bool isText;
};

/// Finds where pages may end.
class Cutter {
public:
    /// Only margins lie below `end`.
    Cutter(std::vector<Band> bands, int end);

    int End() const { return m_end; }

    /// The lowest clean cut at or above `wanted` and below `pageTop`; `wanted` when there is none.
    int CutNear(int wanted, int pageTop) const;

    /// Where the page after this one starts.
    int NextTop(const Slice& page) const;

private:
    int CleanCut(int wanted, int pageTop, bool textOnly) const;

    /// The index of the lowest top above the row.
    std::size_t FirstAbove(int row) const;

    std::vector<Band> m_bands;  ///< The lowest top first.
    std::vector<int> m_reaches; ///< For each, the lowest bottom from there on: so a search may end early.
    int m_end;
};

} // namespace Platform::Html
