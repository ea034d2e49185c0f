// How a box reads its style.

#include "platform/html/layout/Box.h"
#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"

#include <charconv>

namespace Platform::Html {
namespace {

constexpr int kTallestLine = 2000;

template <class... Members>
std::tuple<Members...> CopyOf(const std::tuple<Members&...>& members) {
    return members;
}

bool IsTablePart(litehtml::style_display display) {
    return display == litehtml::display_inline_table ||
           (display >= litehtml::display_table && display <= litehtml::display_table_row_group);
}

/// The lengths of a value such as "2px 4px"; what is no number counts as 0.
std::vector<int> Lengths(std::string_view value) {
    std::vector<int> lengths;
    for (const std::string_view token : SplitAtTopLevel(value, " ")) {
        int length = 0;
        std::from_chars(token.data(), token.data() + token.size(), length);
        lengths.push_back(std::max(0, length));
    }
    return lengths.empty() ? std::vector{0} : lengths;
}

/// Top, right, bottom and left, with the usual short forms.
litehtml::margins Rim(std::string_view value) {
    const std::vector<int> sides = Lengths(value);
    litehtml::margins rim;
    rim.top = sides[0];
    rim.right = sides.size() > 1 ? sides[1] : rim.top;
    rim.bottom = sides.size() > 2 ? sides[2] : rim.top;
    rim.left = sides.size() > 3 ? sides[3] : rim.right;
    return rim;
}

} // namespace

/// All that reading a style changes.
auto Box::ResolvedMembers() {
    return std::tie(m_traits, m_display, m_el_position, m_float, m_clear, m_overflow, m_visibility, m_z_index,
                    m_box_sizing, m_vertical_align, m_text_align, m_white_space, m_css_text_indent, m_line_height,
                    m_lh_predefined, m_font, m_font_size, m_font_metrics, m_list_style_type, m_list_style_position,
                    m_bg, m_css_margins, m_css_padding, m_css_borders, m_margins, m_padding, m_borders, m_css_offsets,
                    m_css_width, m_css_height, m_css_min_width, m_css_min_height, m_css_max_width, m_css_max_height,
                    m_border_collapse, m_border_spacing_x, m_border_spacing_y);
}

void Box::ResolveStyle() {
    using Values = decltype(CopyOf(ResolvedMembers()));
    if (const auto* known = std::any_cast<Values>(&m_ownStyle->Resolved())) {
        ResolvedMembers() = *known;
        if (IsTablePart(m_display))
            get_document()->add_tabular(shared_from_this());
        return;
    }
    ReadStyle();
    m_ownStyle->Resolved() = CopyOf(ResolvedMembers());
}

void Box::ChangeStyle(Style& style) {
    m_ownStyle = &style;
    m_traits = {};
    for (Box* box = this; box; box = box->ParentBox())
        box->m_intrinsicWidth.reset();
    ResolveStyle();
}

void Box::ReadStyle() {
    html_tag::parse_styles(true);
    m_line_height = std::clamp(m_line_height, 0, kTallestLine);
    ReadOverflow();
    ReadTableStyle();

    const std::string_view width = m_ownStyle->Get("width");
    if (width == "min-intrinsic" || width == "max-intrinsic")
        m_traits.intrinsic = width == "min-intrinsic" ? Intrinsic::Least : Intrinsic::Most;
    if (m_ownStyle->Get("background-repeat").starts_with("expand"))
        m_traits.pictureRim = Rim(m_ownStyle->Get("background-position"));
}

void Box::ReadOverflow() {
    const auto read = [this](const char* name) {
        const std::string_view value = m_ownStyle->Get(name);
        if (value == "hidden")
            return Overflow::Hidden;
        if (value == "scroll")
            return Overflow::Scroll;
        return value == "auto" || (IsRoot() && value != "none") ? Overflow::Auto : Overflow::Visible;
    };
    m_traits.overflow = {read("overflow-x"), read("overflow-y")};
    const bool clips = m_traits.overflow != Traits().overflow && !IsPlaceless(*this);
    for (Overflow& axis : m_traits.overflow)
        axis = clips || IsRoot() ? std::max(axis, Overflow::Hidden) : Overflow::Visible;
    m_overflow = clips && !IsRoot() ? litehtml::overflow_hidden : litehtml::overflow_visible;
}

void Box::ReadTableStyle() {
    if (m_display != litehtml::display_table && m_display != litehtml::display_inline_table)
        return;
    if (m_ownStyle->Get("border-collapse") == "collapse") {
        m_border_collapse = litehtml::border_collapse_collapse;
        m_padding = {};
        m_css_padding = {};
        return;
    }
    m_border_spacing_x = Lengths(m_ownStyle->Get("-litehtml-border-spacing-x"))[0];
    m_border_spacing_y = Lengths(m_ownStyle->Get("-litehtml-border-spacing-y"))[0];
}

void Box::init_font() {
    html_tag::init_font();
    m_font_size = std::clamp(m_font_size, 1, kLargestFontSize);
}

const char* Box::get_style_property(const char* name, bool inherited, const char* fallback) const {
    // The library takes the root for a block in the normal flow, whatever it is told.
    if (IsRoot() && IsOneOf(name, {"display", "position", "float"}))
        return std::string_view(name) == "display" ? "block" : fallback;
    const char* value = m_ownStyle->Find(name, inherited);
    return value ? value : fallback;
}

} // namespace Platform::Html
