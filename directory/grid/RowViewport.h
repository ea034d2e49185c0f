#pragma once

#include <optional>
#include <vector>

/// A view onto a column of rows, of which only those in sight are measured. Its position is a row and a distance into
/// that row, never a pixel of the whole column: so rows elsewhere may change their heights without moving anything.
class RowViewport {
public:
    class IRows {
    public:
        virtual int GetRowCount() const = 0;
        /// The true height, which is 0 for a row that is left out, or does not exist.
        virtual int MeasureRow(int row) = 0;
        /// What MeasureRow last gave, if it was ever asked.
        virtual std::optional<int> GetLastHeight(int row) const = 0;

    protected:
        ~IRows() = default;
    };

    /// The row at the view's top, and how much of it lies above.
    struct Anchor {
        int row = 0;
        int offset = 0;
    };

    struct Place {
        int row;
        int top;
        int bottom;

        bool operator==(const Place&) const = default;
    };

    /// For a scroll bar. Rows that were never measured count as the average of the others.
    struct Extent {
        int total;
        int position;
    };

    explicit RowViewport(IRows& rows) : m_rows(rows) {}

    void SetHeight(int height) { m_height = height; }
    Anchor GetAnchor() const { return m_anchor; }
    void SetAnchor(Anchor anchor) { m_anchor = anchor; }

    /// Measures the rows in sight and gives their places. When the row that the view's top cuts has changed its height,
    /// the rows below it keep their places, unless it is `rowInUse`: that one keeps its own.
    std::vector<Place> Arrange(int rowInUse = -1);

    // These stop at the column's ends.

    void ScrollBy(int distance);
    /// 0 is the top and 1 the end.
    void ScrollToShare(double share);
    /// As little as shows the whole row, or as much of it as fits.
    void Reveal(int row);

    Extent GetExtent() const;

private:
    void FollowTopRow(int rowInUse);
    void Normalise();
    std::vector<Place> Fill();
    std::vector<Place> PlaceRows();
    int EstimateHeight() const;

    IRows& m_rows;
    int m_height = 0;
    Anchor m_anchor;
};
