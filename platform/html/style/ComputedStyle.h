#pragma once

#include "platform/html/HtmlNotifications.h"
#include "platform/html/style/Values.h"

#include <array>
#include <memory>
#include <string>

namespace Platform::Html {

class Font;

enum class Display { None, Inline, InlineBlock, InlineTable, Block, ListItem, Table, Caption, RowGroup, Row, Cell };
enum class Position { Static, Relative, Absolute, Fixed };
enum class FloatSide { None, Left, Right, Both };

/// Unlike Visible, Unlimited also keeps the root from scrolling.
enum class Overflow { Visible, Unlimited, Hidden, Auto, Scroll };

/// The last two are what the attribute "align" gives: they also move blocks.
enum class TextAlign { Left, Centre, Right, Justify, CentreAll, RightAll };

/// OnBaseline puts the middle of a box on the baseline, and Raised lifts it by a length.
enum class VerticalAlign { Baseline, Middle, OnBaseline, Top, Bottom, TextTop, TextBottom, Sub, Super, Raised };

enum class WhiteSpace { Normal, NoWrap, PreLine, Pre, PreWrap };
enum class TextTransform { None, Upper, Lower, Capitalize };
enum class ListStyle { None, Disc, Circle, Square, Decimal, LowerAlpha, UpperAlpha, LowerRoman, UpperRoman };
enum class BorderStyle { None, Solid, Dotted, Dashed };
enum class Repeat { Both, Across, Down, None, Expand };
enum class PictureFit { AsSized, Cover, Contain };

constexpr float kDefaultFontSize = 12;
constexpr float kMediumBorder = 3;

struct Border {
    int width = kMediumBorder;
    BorderStyle style = BorderStyle::None;
    std::optional<Colour> colour; ///< That of the text unless it is given.
    bool operator==(const Border&) const = default;
};

struct Background {
    Colour colour = kTransparent;
    std::string picture;
    Repeat repeat = Repeat::Both;
    Length x = kZeroLength;
    Length y = kZeroLength;
    Sides<int> rim; ///< What Repeat::Expand does not stretch.
    PictureFit fit = PictureFit::AsSized;
    Length width;
    Length height;
    bool operator==(const Background&) const = default;
};

/// What an element takes over from its parent.
struct InheritedStyle {
    std::string fontFamilies;
    float fontSize = kDefaultFontSize;
    bool isBold = false;
    bool isItalic = false;
    std::shared_ptr<const Font> font;

    Length lineHeight; ///< A percentage stands for a bare factor, which follows the size of each font.
    Colour colour;
    bool isUnderlined = false;
    bool isStruckOut = false;
    bool isVisible = true;
    HtmlCursor cursor = HtmlCursor::Arrow;
    TextAlign align = TextAlign::Left;
    Length indent = kZeroLength;
    TextTransform transform = TextTransform::None;
    WhiteSpace whiteSpace = WhiteSpace::Normal;
    bool breaksLongWords = false;

    ListStyle listStyle = ListStyle::Disc;
    bool hasMarkerInside = false;
    bool collapsesBorders = false;
    float columnSpacing = 0;
    float rowSpacing = 0;
    bool operator==(const InheritedStyle&) const = default;

    bool Wraps() const { return whiteSpace != WhiteSpace::NoWrap && whiteSpace != WhiteSpace::Pre; }
};

/// The properties of an element as numbers. Only percentages are left to the layout.
struct ComputedStyle {
    InheritedStyle text;

    Display display = Display::Inline;
    bool wasInline = false; ///< Before floating or a free position made a block of it.
    Position position = Position::Static;
    Sides<Length> offset;
    int zIndex = 0;
    FloatSide floatSide = FloatSide::None;
    FloatSide clear = FloatSide::None;
    Overflow overflowX = Overflow::Visible;
    Overflow overflowY = Overflow::Visible;
    VerticalAlign verticalAlign = VerticalAlign::Baseline;
    Length raise;

    Length width;
    Length minWidth;
    Length maxWidth;
    Length height;
    Length minHeight;
    Length maxHeight;
    bool sizesBorderBox = false;
    bool hasFixedColumns = false; ///< What its cells hold has no say in their widths, once the table has one.

    Sides<Length> margin{kZeroLength, kZeroLength, kZeroLength, kZeroLength};
    Sides<Length> padding;
    Sides<Border> border;
    std::array<Length, kSideCount> radii; ///< Clockwise from the top left corner.
    Background background;
    std::string behavior;
    bool operator==(const ComputedStyle&) const = default;

    bool IsOutOfFlow() const { return position >= Position::Absolute; }
};

/// Whether boxes with these styles take the same place: they differ in colours, in lines through and under the text,
/// and in the cursor at most.
bool TakeSamePlace(const ComputedStyle& first, const ComputedStyle& second);

} // namespace Platform::Html
