#include "platform/html/style/Style.h"

#include "platform/html/paint/Font.h"
#include "platform/html/style/Declarations.h"
#include "platform/html/style/Properties.h"
#include "platform/html/tree/Ascii.h"

namespace Platform::Html {
namespace {

constexpr std::size_t kMostSharedStyles = 1000;
constexpr std::size_t kMostSharedFonts = 64;
constexpr std::size_t kMostFontsOfPage = 64;

void CompleteBorders(ComputedStyle& style) {
    for (int side = 0; side < kSideCount; ++side) {
        Border& border = style.border[side];
        border.width = border.style == BorderStyle::None ? 0 : border.width;
        border.colour = border.colour.value_or(style.text.colour);
    }
}

/// What floats or is placed freely is neither part of a line nor of a table.
void CompleteDisplay(ComputedStyle& style) {
    style.wasInline = style.display <= Display::InlineTable;
    if (style.IsOutOfFlow())
        style.floatSide = FloatSide::None;
    else if (style.floatSide == FloatSide::None)
        return;
    if (style.display == Display::InlineTable || style.display == Display::Table)
        style.display = Display::Table;
    else if (style.display != Display::None && style.display != Display::ListItem)
        style.display = Display::Block;
}

/// The attribute "align" moves a table as a whole, not what is in it.
void CompleteAlignment(ComputedStyle& style) {
    const bool isTable = style.display == Display::Table || style.display == Display::InlineTable;
    if (isTable && (style.text.align == TextAlign::CentreAll || style.text.align == TextAlign::RightAll))
        style.text.align = TextAlign::Left;
}

} // namespace

bool TakeSamePlace(const ComputedStyle& first, const ComputedStyle& second) {
    ComputedStyle repainted = first;
    repainted.text.colour = second.text.colour;
    repainted.text.isUnderlined = second.text.isUnderlined;
    repainted.text.isStruckOut = second.text.isStruckOut;
    repainted.text.cursor = second.text.cursor;
    repainted.background.colour = second.background.colour;
    for (int side = 0; side < kSideCount; ++side)
        repainted.border[side].colour = Sides<Border>(second.border)[side].colour;
    return repainted == second;
}

std::shared_ptr<Style> Style::Origin(bool forPaper) {
    static std::shared_ptr<Style> origins[2];
    std::shared_ptr<Style>& origin = origins[forPaper];
    if (!origin || origin->m_descendantCount > kMostSharedStyles || origin->m_fonts.size() > kMostSharedFonts)
        origin = std::make_shared<Style>(forPaper);
    return origin;
}

Style::Style(bool forPaper) : m_origin(*this) {
    text.font = std::make_shared<Font>(text, forPaper);
}

Style::Style(Style& parent, std::string_view declarations)
    : ComputedStyle{.text = parent.text}, m_parent(&parent), m_origin(parent.m_origin) {
    Declare(declarations);
    Compute();
    text.font = m_origin.FindFont(text);
}

void Style::Declare(std::string_view declarations) {
    std::vector<Declaration> all;
    while (!declarations.empty()) {
        const auto block = ParseDeclarations(Take(declarations, declarations.find('\0')), ReportDropped);
        all.insert(all.end(), block.begin(), block.end());
        Take(declarations, 1);
    }
    std::ranges::stable_partition(all, std::logical_not(), &Declaration::important);

    for (const auto& [name, value, important] : all) {
        const std::string* used = value != "inherit" ? &value : IsInherited(name) ? nullptr : m_parent->Find(name);
        if (used)
            SetValue(m_values, name, *used);
        else
            std::erase_if(m_values, [&](const auto& earlier) { return earlier.first == name; });
    }
}

void Style::Compute() {
    std::ranges::partition(m_values, [](const auto& property) { return property.first == "font-size"; });
    for (const auto& [name, value] : m_values)
        ApplyProperty(*this, name, value);
    CompleteBorders(*this);
    CompleteDisplay(*this);
    CompleteAlignment(*this);
}

/// Fonts are costly: a page that asks for unreasonably many gets the usual one for the rest.
std::shared_ptr<const Font> Style::FindFont(const InheritedStyle& wanted) {
    const FontKey key{wanted.fontFamilies, wanted.fontSize, wanted.isBold, wanted.isItalic};
    if (const auto known = m_fonts.find(key); known != m_fonts.end())
        return known->second;
    if (m_fonts.size() >= kMostSharedFonts + kMostFontsOfPage)
        return text.font;
    return m_fonts[key] = std::make_shared<Font>(wanted, text.font->IsScalable());
}

Style& Style::Child(const std::string& declarations) {
    auto& child = m_children[declarations];
    if (!child) {
        child = std::make_unique<Style>(*this, declarations);
        ++m_origin.m_descendantCount;
    }
    return *child;
}

} // namespace Platform::Html
