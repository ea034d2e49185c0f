#include "platform/html/layout/Box.h"

#include "platform/Rect.h"
#include "platform/html/layout/Lengths.h"
#include "platform/html/layout/Word.h"

#include <cstdlib>
#include <utility>

namespace Platform::Html {
namespace {

constexpr int kUnlimitedWidth = 32768;
constexpr int kFloatsPerStep = 4;
constexpr int kPassesOverCell = 3;

void CheckBounds(const litehtml::position& place) {
    for (const int value : {place.x, place.y, place.width, place.height}) {
        if (value < -kFarthestCoordinate || value > kFarthestCoordinate)
            throw LayoutTooCostly();
    }
}

RECT Grown(const RECT& rect, const litehtml::margins& by) {
    return {rect.left - by.left, rect.top - by.top, rect.right + by.right, rect.bottom + by.bottom};
}

RECT BorderBox(const litehtml::element& element, const RECT& content) {
    return Grown(Grown(content, element.get_paddings()), element.get_borders());
}

RECT ContentBox(const litehtml::element& element) {
    if (!IsPlaceless(element))
        return ToRect(element.get_placement());
    RECT joined{};
    ForEachChild(element, [&](const litehtml::element& child) {
        const RECT box = child.skip() ? RECT{} : BorderBox(child, ContentBox(child));
        UnionRect(&joined, &joined, &box);
    });
    return joined;
}

/// The rows and cells that the library makes around stray content do not count their own work.
std::int64_t StepsOfLibraryParts(const litehtml::element& element) {
    std::int64_t steps = 1;
    ForEachChild(element, [&](const litehtml::element& child) {
        const bool isOwn = dynamic_cast<const Box*>(&child) != nullptr;
        if (!isOwn && child.get_display() == litehtml::display_table_cell)
            steps += kPassesOverCell * (StepsOfLibraryParts(child) + child.get_children_count());
        else if (child.get_children_count() != 0 && (!isOwn || IsPlaceless(child)))
            steps += StepsOfLibraryParts(child);
    });
    return steps;
}

void CollectBandsOf(const litehtml::element& element, int parentTop, std::vector<Band>& bands) {
    if (!element.is_visible())
        return;
    const int outerTop = parentTop + element.top() + element.margin_top();
    const int top = parentTop + element.top() + element.content_margins_top();
    const int bottom = parentTop + element.bottom() - element.margin_bottom();
    if (element.get_display() == litehtml::display_inline_text && !element.is_space())
        bands.push_back({top, bottom, true});
    else if (element.is_replaced())
        bands.push_back({outerTop, bottom, false});
    else if (!IsPlaceless(element))
        bands.push_back({outerTop, std::min(bottom, top + 2), false}); // No page ends with the mere rim of a box.
    ForEachChild(element, [&](const litehtml::element& child) { CollectBandsOf(child, top, bands); });
}

} // namespace

bool IsPlaceless(const litehtml::element& element) {
    const litehtml::style_display display = element.get_display();
    if (display == litehtml::display_inline)
        return !element.is_replaced() && !element.is_break();
    return display >= litehtml::display_table_column && display <= litehtml::display_table_row_group;
}

Box::Box(const litehtml::document::ptr& document, Container& container, NodePtr node, Style& style)
    : html_tag(document), m_container(container), m_node(std::move(node)), m_ownStyle(&style),
      m_isBody(m_node->Is("body")), m_isBreak(m_node->Is("br")) {}

Box* Box::Around(litehtml::element* element) {
    for (; element; element = element->parent().get()) {
        if (auto* box = dynamic_cast<Box*>(element))
            return box;
    }
    return nullptr;
}

RECT Box::Location(HtmlBox kind) const {
    RECT box = ContentBox(*this);
    if (IsPlaceless(*this) && IsRectEmpty(&box))
        return {};
    if (kind >= HtmlBox::Padding)
        box = Grown(box, m_padding);
    if (kind >= HtmlBox::Border)
        box = Grown(box, m_borders);
    return kind == HtmlBox::Margin ? Grown(box, m_margins) : box;
}

bool Box::FollowsParentWidth() const {
    return m_traits.intrinsic == Intrinsic::None && (m_css_width.is_predefined() || IsPercentage(m_css_width));
}

void Box::CollectBands(std::vector<Band>& bands) {
    CollectBandsOf(*this, 0, bands);
}

bool Box::appendChild(const litehtml::element::ptr& child) {
    // The empty text that a document is made from brings a head and a body of its own.
    const bool isStray = IsRoot() && *child->get_tagName() && !dynamic_cast<Box*>(child.get());
    return !isStray && html_tag::appendChild(child);
}

int Box::render(int x, int y, int maxWidth, bool secondPass) {
    if (m_ownSteps == 0)
        m_ownSteps =
            StepsOfLibraryParts(*this) + (m_grid ? std::int64_t{m_grid->rows_count()} * m_grid->cols_count() : 0);
    m_container.Spend(m_ownSteps);
    m_scrolledBy = {};
    const auto width = secondPass ? std::nullopt : UsedWidth(maxWidth);
    const litehtml::css_length written = width ? std::exchange(m_css_width, *width) : m_css_width;
    const int needed = m_grid ? RenderTable(x, y, maxWidth) : html_tag::render(x, y, maxWidth, secondPass);
    m_css_width = written;
    MendTopMargin(maxWidth);
    CheckBounds(m_pos);
    return needed;
}

/// The library takes the top margin from a first child in order to put it around this box, but then loses that of a
/// child with a rim, and counts twice one that comes from further down.
void Box::MendTopMargin(int parentWidth) {
    if (m_boxes.empty() || m_boxes.front()->get_type() != litehtml::box_block || !collapse_top_margin())
        return;
    const int margin = std::max(m_css_margins.top.calc_percent(parentWidth), -m_boxes.front()->top());
    m_pos.y += margin - std::exchange(m_margins.top, margin);
}

/// What stands in for a width that the library does not know, or would apply to the wrong box.
std::optional<litehtml::css_length> Box::UsedWidth(int available) {
    const bool isPercentage = IsPercentage(m_css_width);
    if (m_display == litehtml::display_table_cell || (m_traits.intrinsic == Intrinsic::None && !isPercentage))
        return std::nullopt;
    if (isPercentage && m_container.measuring)
        return Automatic();

    int width = isPercentage ? m_css_width.calc_percent(available) : IntrinsicWidth();
    calc_outlines(available);
    const bool includesRim = m_box_sizing == litehtml::box_sizing_border_box || m_grid;
    const int rim = m_padding.width() + m_borders.width();
    if (isPercentage)
        width = std::min(width, available - m_margins.width() - (includesRim ? 0 : rim));
    else if (includesRim)
        width += rim;
    return Px(std::max(width, m_css_min_width.calc_percent(available)));
}

int Box::IntrinsicWidth() {
    if (!m_intrinsicWidth) {
        const bool wasMeasuring = std::exchange(m_container.measuring, true);
        const Intrinsic kind = std::exchange(m_traits.intrinsic, Intrinsic::None);
        const int needed = Box::render(0, 0, kind == Intrinsic::Least ? 1 : kUnlimitedWidth, true);
        m_intrinsicWidth = needed - content_margins_width();
        m_traits.intrinsic = kind;
        m_container.measuring = wasMeasuring;
    }
    return *m_intrinsicWidth;
}

int Box::RenderTable(int x, int y, int maxWidth) {
    if (m_container.measuring)
        return RenderWithColumns(WithoutPercentages(*m_grid), x, y, maxWidth);
    const int needed = html_tag::render(x, y, maxWidth, false);
    if (auto widths = WithSpareRoomShared(*m_grid)) {
        m_container.Spend(m_ownSteps);
        RenderWithColumns(std::move(*widths), x, y, maxWidth);
    }
    return needed;
}

int Box::RenderWithColumns(ColumnWidths widths, int x, int y, int maxWidth) {
    SwapColumnWidths(*m_grid, widths);
    const int needed = html_tag::render(x, y, maxWidth, false);
    SwapColumnWidths(*m_grid, widths);
    return needed;
}

int Box::place_element(const litehtml::element::ptr& child, int maxWidth) {
    m_container.Spend(1);
    // What is inside an inline child comes through here too, with the width that is already reduced.
    const int bar = m_hasBar[1] && child->parent().get() == this ? kScrollBarWidth : 0;
    // Or the library would go by the margins that the item took from its children in the layout before.
    if (child->get_display() == litehtml::display_list_item)
        child->calc_outlines(maxWidth - bar);
    if (const int width = Word::JoinedWidthOf(*child))
        ProvideLineFor(child, width, maxWidth - bar);
    const int needed = html_tag::place_element(child, maxWidth - bar);
    CheckBounds(child->get_position());
    return needed + bar;
}

/// The library would break a line wherever a tag stands, also between a link and the comma after it.
void Box::ProvideLineFor(const litehtml::element::ptr& word, int width, int maxWidth) {
    const bool wraps = m_white_space != litehtml::white_space_nowrap && m_white_space != litehtml::white_space_pre;
    if (!wraps || m_boxes.empty() || m_boxes.back()->get_type() != litehtml::box_line || m_boxes.back()->width() == 0)
        return;
    const litehtml::box& line = *m_boxes.back();
    const int end = get_line_right(line.top(), maxWidth);
    if (litehtml::line_context newLine{}; line.right() + width > end && line.left() + width <= end)
        new_box(word, maxWidth, newLine);
}

void Box::add_float(const litehtml::element::ptr& child, int x, int y) {
    m_container.Spend((m_floats_left.size() + m_floats_right.size()) / kFloatsPerStep);
    html_tag::add_float(child, x, y);
}

void Box::calc_auto_margins(int parentWidth) {
    if (!m_container.measuring)
        html_tag::calc_auto_margins(parentWidth);
}

bool Box::get_predefined_height(int& height) const {
    if (!IsPercentage(m_css_height))
        return html_tag::get_predefined_height(height);
    const Box* outer = ParentBox();
    const auto available = outer ? outer->HeightForPercentages() : std::nullopt;
    height = available
                 ? std::max(0, std::min(m_css_height.calc_percent(*available), *available - content_margins_height()))
                 : m_pos.height;
    return available.has_value();
}

/// The root, and a body without a height, offer that of the view.
std::optional<int> Box::HeightForPercentages() const {
    if (!IsRoot() && !(m_isBody && m_css_height.is_predefined())) {
        int height = 0;
        return get_predefined_height(height) ? std::optional(height) : std::nullopt;
    }
    const auto outer = IsRoot() ? m_container.viewport.height : ParentBox()->HeightForPercentages();
    return outer ? std::optional(*outer - content_margins_height()) : std::nullopt;
}

void Box::get_inline_boxes(litehtml::position::vector& boxes) {
    if (m_display != litehtml::display_table_row) {
        html_tag::get_inline_boxes(boxes);
        return;
    }
    for (const auto& cell : m_children) {
        litehtml::position box = cell->get_position();
        box += cell->get_paddings();
        box += cell->get_borders();
        boxes.push_back(box);
    }
}

const litehtml::background* Box::get_background(bool) {
    return m_traits.pictureRim ? nullptr : html_tag::get_background(true);
}

void Box::draw(litehtml::uint_ptr dc, int x, int y, const litehtml::position* clip) {
    RECT content = ToRect(m_pos);
    OffsetRect(&content, x, y);
    if (IsPlaceless(*this) && !m_node->Extras().handlers.empty())
        content = Location(HtmlBox::Content);
    const RECT outline = BorderBox(*this, content);

    if (!LetHandlersDraw(HtmlDrawKind::Background, outline)) {
        if (m_traits.pictureRim) {
            m_container.painter->Fill(outline, m_bg.m_color);
            if (Picture* picture = m_container.FindPicture(m_bg.m_image))
                m_container.painter->NineGrid(*picture, outline, *m_traits.pictureRim);
        }
        html_tag::draw(dc, x, y, clip);
    }
    if (!LetHandlersDraw(HtmlDrawKind::Content, content))
        DrawContent(content);
    LetHandlersDraw(HtmlDrawKind::Foreground, outline);
}

bool Box::LetHandlersDraw(HtmlDrawKind kind, const RECT& area) {
    if (m_node->Extras().handlers.empty())
        return false;
    if (RECT shown = m_container.painter->Visible(); !IntersectRect(&shown, &shown, &area))
        return false;
    const auto handlers = m_node->Extras().handlers;
    return std::ranges::any_of(handlers, [&](HtmlEventHandler* handler) {
        return (handler->Subscription() & kHtmlDrawEvents) &&
               m_container.painter->ThroughContext(area, [&](HDC dc, const RECT& logical) {
                   return handler->OnDraw(HtmlElement(m_node), kind, dc, logical);
               });
    });
}

} // namespace Platform::Html
