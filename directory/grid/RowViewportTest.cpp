#include "directory/grid/RowViewport.h"

#include <gmock/gmock.h>

#include <map>

namespace {

using Place = RowViewport::Place;

/// A thousand rows of 30 in a view of 100.
class RowViewportTest : public testing::Test, public RowViewport::IRows {
protected:
    RowViewportTest() { view.SetHeight(100); }

    int GetRowCount() const override { return static_cast<int>(heights.size()); }
    int MeasureRow(int row) override { return row < GetRowCount() ? measured[row] = heights[row] : 0; }
    std::optional<int> GetLastHeight(int row) const override {
        return measured.contains(row) ? std::optional(measured.at(row)) : std::nullopt;
    }

    std::optional<int> TopOf(int row, int rowInUse = -1) {
        for (const Place& place : view.Arrange(rowInUse))
            if (place.row == row)
                return place.top;
        return std::nullopt;
    }

    std::vector<int> heights = std::vector(1000, 30);
    std::map<int, int> measured;
    RowViewport view{*this};
};

TEST_F(RowViewportTest, MeasuresOnlyWhatIsInSight) {
    view.Arrange();
    view.ScrollToShare(0.5);
    view.ScrollToShare(1);

    EXPECT_EQ(view.Arrange().back(), (Place{999, 70, 100}));
    EXPECT_LE(measured.size(), 13u);
    EXPECT_EQ(view.GetExtent().position, view.GetExtent().total - 100);
}

TEST_F(RowViewportTest, ScrollsByExactPixelsThroughRowsOfUnknownHeight) {
    view.SetAnchor({500, 0});
    heights[499] = 7;
    heights[498] = 0;
    heights[497] = 200;

    view.ScrollBy(-20);
    EXPECT_EQ(TopOf(500), 20);
    EXPECT_EQ(TopOf(498), std::nullopt);
    EXPECT_EQ(TopOf(497), -187);
}

TEST_F(RowViewportTest, AChangeOfHeightMovesNothingThatTheUserLooksAt) {
    view.ScrollBy(10 * 30 + 20);
    heights[3] = 500;
    EXPECT_EQ(TopOf(11), 10);

    heights[10] = 90;
    EXPECT_EQ(TopOf(11), 10) << "the row that the top cuts grows upwards";

    heights[10] = 300;
    EXPECT_EQ(TopOf(10, 10), -80) << "unless the user works in it";

    heights[10] = 30;
    EXPECT_EQ(TopOf(10, 10), 0) << "and then does not vanish when it collapses";
}

TEST_F(RowViewportTest, RevealsWithTheLeastMove) {
    struct Case {
        int row, height, top;
    };
    // Rows 10 to 13 are in sight, from -10 on.
    for (const Case& c : {Case{11, 30, 20},
                          {10, 30, 0},
                          {13, 30, 70},
                          {2, 30, 0},
                          {50, 30, 70},
                          {50, 400, 0},
                          {12, 400, 0},
                          {10, 400, -10}}) {
        heights.assign(1000, 30);
        heights[c.row] = c.height;
        measured.clear();
        view.SetAnchor({10, 10});

        view.Reveal(c.row);
        EXPECT_EQ(TopOf(c.row), c.top) << "row " << c.row << " of " << c.height;
    }
}

TEST_F(RowViewportTest, StopsAtBothEnds) {
    heights = {30, 30, 30, 30, 0};
    view.ScrollBy(1000);
    EXPECT_EQ(TopOf(3), 70);
    view.ScrollBy(-1000);
    EXPECT_EQ(TopOf(0), 0);

    view.ScrollBy(1000);
    heights.resize(2);
    EXPECT_EQ(TopOf(0), 0);

    heights.clear();
    view.ScrollToShare(1);
    EXPECT_THAT(view.Arrange(), testing::IsEmpty());
}

} // namespace
