#pragma once

#include "platform/html/HtmlEvents.h"
#include "platform/html/layout/ColumnWidths.h"
#include "platform/html/layout/Container.h"
#include "platform/html/layout/ScrollBar.h"
#include "platform/html/style/Style.h"
#include "platform/html/tree/Node.h"

namespace Platform::Html {

/// An element as the layout library sees it. Styles come from our own cascade; percentages, intrinsic widths,
/// scrolling and behaviours are added to what the library does.
class Box : public litehtml::html_tag {
public:
    Box(const litehtml::document::ptr& document, Container& container, NodePtr node, Style& style);

    /// The nearest box at or above an element of the library, which makes some of its own around parts of tables.
    static Box* Around(litehtml::element* element);

    /// Reads the style; the box must have been given to its parent.
    void ResolveStyle();

    /// For a style that differs in nothing that the children inherit.
    void ChangeStyle(Style& style);

    Node& Source() const { return *m_node; }
    Style& OwnStyle() const { return *m_ownStyle; }
    Box* ParentBox() const { return Around(parent().get()); }

    /// Relative to the root.
    RECT Location(HtmlBox kind) const;

    /// Whether its width is found from that of its parent.
    bool FollowsParentWidth() const;

    /// Adds the rows, in it and below it, that should stay on one sheet.
    void CollectBands(std::vector<Band>& bands);

    // Scrolling. The root and boxes with an overflow other than "visible" can scroll.
    bool CanScroll() const { return m_traits.overflow[0] != Overflow::Visible; }
    bool UserCanScroll(bool vertical) const { return m_traits.overflow[vertical] >= Overflow::Auto; }
    void ForgetScrollBars() { m_hasBar = {}; }

    /// Measures the content after a layout; true when a bar has appeared that the layout must make room for.
    bool UpdateScrollBars();

    HtmlScrollInfo ScrollInfo() const;

    /// What shows the content, without the bars; relative to the root.
    RECT ScrollWindow() const;
    std::optional<ScrollBar> Bar(bool vertical) const;

    /// Moves the content as near to the position as it can go.
    void ScrollTo(POINT position);

    // The layout library's view of the element.
    int render(int x, int y, int maxWidth, bool secondPass = false) override;
    int place_element(const litehtml::element::ptr& child, int maxWidth) override;
    void add_float(const litehtml::element::ptr& child, int x, int y) override;
    void calc_auto_margins(int parentWidth) override;
    bool get_predefined_height(int& height) const override;
    void get_inline_boxes(litehtml::position::vector& boxes) override;
    void draw(litehtml::uint_ptr dc, int x, int y, const litehtml::position* clip) override;
    const litehtml::background* get_background(bool ownOnly = false) override;
    const char* get_style_property(const char* name, bool inherited, const char* fallback = nullptr) const override;
    bool appendChild(const litehtml::element::ptr& child) override;
    void init_font() override;
    bool is_body() const override { return m_isBody; }
    bool is_break() const override { return m_isBreak; }
    void apply_stylesheet(const litehtml::css&) override {}
    void parse_attributes() override {}
    void parse_styles(bool) override {}

protected:
    /// The picture of an <img>, the mark of a check box.
    virtual void DrawContent(const RECT& /*area*/) {}

    Container& m_container;

private:
    enum class Overflow { Visible, Hidden, Auto, Scroll };
    enum class Intrinsic { None, Least, Most };

    struct Traits {
        std::array<Overflow, 2> overflow{}; ///< Horizontal, vertical.
        Intrinsic intrinsic = Intrinsic::None;
        std::optional<litehtml::margins> pictureRim; ///< For "background-repeat: expand".
    };

    auto ResolvedMembers();
    void ReadStyle();
    void ReadOverflow();
    void ReadTableStyle();
    bool IsRoot() const { return !have_parent(); }
    std::optional<litehtml::css_length> UsedWidth(int available);
    int IntrinsicWidth();
    void MendTopMargin(int parentWidth);
    int RenderTable(int x, int y, int maxWidth);
    int RenderWithColumns(ColumnWidths widths, int x, int y, int maxWidth);
    void ProvideLineFor(const litehtml::element::ptr& word, int width, int maxWidth);
    std::optional<int> HeightForPercentages() const;
    SIZE MeasureContent();
    RECT Frame() const;
    bool LetHandlersDraw(HtmlDrawKind kind, const RECT& area);

    NodePtr m_node;
    Style* m_ownStyle;
    Traits m_traits;
    bool m_isBody;
    bool m_isBreak;
    std::int64_t m_ownSteps = 0; ///< What one layout of it costs, apart from the boxes inside.
    std::optional<int> m_intrinsicWidth;
    std::array<bool, 2> m_hasBar{};
    SIZE m_contentSize{};
    POINT m_scrolledBy{};
};

/// A picture or a check box: it has a size of its own and no children.
class ReplacedBox : public Box {
public:
    using Box::Box;

    int render(int x, int y, int maxWidth, bool secondPass = false) override;
    void get_content_size(litehtml::size& size, int maxWidth) override;
    int line_height() const override { return height(); }
    bool is_replaced() const override { return true; }

private:
    void DrawContent(const RECT& area) override;
    Picture* FindPicture() const;
    SIZE UsedSize(int available) const;
};

/// No box reaches farther from its parent.
constexpr int kFarthestCoordinate = 1 << 22;

/// The children of any element of the library.
template <class Visitor>
void ForEachChild(const litehtml::element& element, const Visitor& visit) {
    for (std::size_t index = 0; index < element.get_children_count(); ++index)
        visit(*element.get_child(static_cast<int>(index)));
}

/// Inline elements, rows and groups of rows have no place of their own: their children lie in the enclosing block.
bool IsPlaceless(const litehtml::element& element);

} // namespace Platform::Html
