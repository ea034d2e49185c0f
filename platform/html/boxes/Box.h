#pragma once

#include "platform/html/style/Style.h"

#include <deque>
#include <stdexcept>

namespace Platform::Html {

struct Box;

/// No box is larger, or lies farther from the corner of the page.
constexpr int kFarthestCoordinate = 1 << 22;

/// Ends a layout that would take unreasonably long or grow beyond all sizes.
struct LayoutTooCostly : std::runtime_error {
    LayoutTooCostly() : std::runtime_error("the page is too complex to lay out") {}
};

/// A piece of what a block holds. Inline elements are dissolved into their start, their content and their end.
struct Item {
    enum class Kind : BYTE { Word, Blank, Start, End, Atom, LineBreak, Float, OutOfFlow, Block };

    /// Whether a line may end before it. IfNeeded is inside a word that no line can hold.
    enum class Break : BYTE { No, IfNeeded, WithHyphen, Yes };

    Kind kind;
    Break breakBefore = Break::No;
    Box* box = nullptr; ///< For words and blanks: the one whose text they are.

    // Of words and blanks.
    DWORD textStart = 0;
    DWORD textLength = 0;
    float width = 0;

    bool IsContent() const { return kind == Kind::Word || kind == Kind::Atom; }
};

/// What a place has lost by being rounded to whole px.
struct Remainder {
    float x = 0;
    float y = 0;
};

/// What a layout has made of items: a run of text, the stretch of an inline element on one line, or another box.
struct Fragment {
    enum class Kind : BYTE { Text, Inline, Child };

    Kind kind;
    Box* box;
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
    std::wstring_view text;
    bool hasStart = false;
    bool hasEnd = false;
    RECT place{}; ///< On the page; not for a child, which has its own.
    Remainder remainder{};
};

/// The cells of a table. Columns in which no cell begins are left out.
struct Grid {
    struct Cell {
        Box* box;
        std::size_t row;
        std::size_t rowCount;
        std::size_t column;
        std::size_t columnCount;
    };

    std::vector<Box*> rows;
    std::vector<Cell> cells;
    std::size_t columnCount = 0;
    std::vector<Length> columnWidths; ///< For each column, what its <col> asks for.
};

/// How wide something is with all its lines broken, and with none.
struct Widths {
    float least = 0;
    float most = 0;
};

struct Edges {
    Sides<float> margin;
    Sides<float> border;
    Sides<float> padding;

    // Borders and padding together.
    float RimLeft() const { return border.left + padding.left; }
    float RimRight() const { return border.right + padding.right; }
    float RimTop() const { return border.top + padding.top; }
    float RimBottom() const { return border.bottom + padding.bottom; }
    float RimWidth() const { return RimLeft() + RimRight(); }
    float RimHeight() const { return RimTop() + RimBottom(); }
};

/// The state of a box that cuts off what does not fit into it.
struct Scrolling {
    std::array<Overflow, 2> overflow; ///< Horizontal, vertical.
    std::array<bool, 2> hasBar{};
    SIZE content{};
    POINT position{};
};

/// An element as it is laid out. It is only data: BoxBuilder fills in the first part, the functions of `layout` the
/// second, and PlaceOnPage the third.
struct Box {
    /// Replaced is a picture or a check box: it has a size of its own and no content.
    enum class Kind { Block, Inline, Replaced, Table, RowGroup, Row, Cell };

    Kind kind;
    NodePtr node; ///< The parent's, for the parts that are made up to complete a table.
    Style* style;
    Box* parent;
    bool isMadeUp = false;
    bool isIndependent = false; ///< Margins and floats pass neither into it nor out of it.
    std::vector<Item> items;    ///< Of a block or a cell.
    std::vector<Box*> parts;    ///< Of a table, a group or a row.
    std::unique_ptr<Grid> grid;
    std::optional<Sides<float>> sharedBorder; ///< Its half of each line, in a table whose borders collapse.
    std::unique_ptr<Scrolling> scrolling;

    // The border box, measured from the content box of the nearest independent box around it.
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
    Edges edges;
    float contentHeight = 0;
    float contentShift = 0;             ///< How far the content of a cell or a button is moved down.
    std::optional<float> firstBaseline; ///< Like the last, from the top of the border box.
    std::optional<float> lastBaseline;
    std::vector<Fragment> fragments;
    std::optional<Widths> contentWidths; ///< Kept from one layout to the next.

    RECT place{};         ///< The border box on the page, with nothing scrolled.
    Box* frame = nullptr; ///< The nearest box that cuts it off and scrolls it.

    bool IsBody() const { return !isMadeUp && node->Is("body"); }
    float OuterWidth() const { return width + edges.margin.Horizontal(); }
    float OuterHeight() const { return height + edges.margin.Vertical(); }
};

/// All boxes of a page in document order, and their words.
struct BoxTree {
    std::deque<Box> boxes;
    std::wstring text;
    std::size_t elementCount = 0; ///< Boxes and items together.

    /// Throws LayoutTooCostly when they get too many.
    void CountElement() {
        constexpr std::size_t kMostElements = 2'000'000;
        if (++elementCount > kMostElements)
            throw LayoutTooCostly();
    }
};

} // namespace Platform::Html
