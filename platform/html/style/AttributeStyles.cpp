#include "platform/html/style/AttributeStyles.h"

#include "platform/html/tree/Ascii.h"

#include <array>
#include <cstdlib>
#include <span>

namespace Platform::Html {
namespace {

constexpr std::size_t kHexColourLength = 6;

using Translation = std::pair<std::string_view, std::string_view>;

constexpr Translation kNumberings[] = {
    {"1", "decimal"}, {"a", "lower-alpha"}, {"A", "upper-alpha"}, {"i", "lower-roman"}, {"I", "upper-roman"}};
constexpr Translation kTextAlignments[] = {
    {"center", "-html-center"}, {"middle", "-html-center"}, {"right", "-html-right"}};
constexpr Translation kPictureAlignments[] = {{"middle", "-html-middle"}, {"center", "-html-middle"},
                                              {"absmiddle", "middle"},    {"bottom", "baseline"},
                                              {"absbottom", "bottom"},    {"texttop", "text-top"}};

void Add(std::string& style, std::string_view name, std::string_view value) {
    style.append(name).append(":").append(value.substr(0, value.find(';'))).append(";");
}

std::string Colour(const std::string& value) {
    const bool isBareHex =
        value.size() == kHexColourLength && value.find_first_not_of("0123456789abcdefABCDEF") == value.npos;
    return isBareHex ? "#" + value : value;
}

std::string_view FontSize(const std::string& value) {
    constexpr std::array<std::string_view, 7> kSizes{"10px", "13px", "16px", "18px", "24px", "32px", "48px"};
    constexpr long kUsual = 3;
    constexpr long kLargest = kSizes.size();
    const long number = std::clamp(std::strtol(value.c_str(), nullptr, 10), -kLargest, kLargest);
    const bool isRelative = value.starts_with('+') || value.starts_with('-');
    return kSizes[std::clamp(number + (isRelative ? kUsual : 0), 1L, kLargest) - 1];
}

std::string_view Translated(std::string_view word, std::span<const Translation> translations) {
    const auto found = std::ranges::find(translations, word, &Translation::first);
    return found == translations.end() ? word : found->second;
}

void AddAlignment(std::string& style, const Node& element, const std::string& value) {
    const std::string side = ToLower(value);
    const bool isObject = element.Is("img") || element.Is("table");
    if (isObject && (side == "left" || side == "right"))
        Add(style, "float", side);
    else if (element.Is("img"))
        Add(style, "vertical-align", Translated(side, kPictureAlignments));
    else if (element.Is("table") || element.Is("hr"))
        style += side == "center" ? "margin-left:auto;margin-right:auto;"
                 : side == "left" ? "margin-left:0;"
                                  : "margin-right:0;";
    else
        Add(style, "text-align", Translated(side, kTextAlignments));
}

void AddSpace(std::string& style, bool vertical, const std::string& value) {
    Add(style, vertical ? "margin-top" : "margin-left", value);
    Add(style, vertical ? "margin-bottom" : "margin-right", value);
}

bool HasBorder(const std::string* border) {
    return border && *border != "0";
}

void AddOwn(std::string& style, const Node& element, std::string_view name, const std::string& value) {
    if (name == "width" || name == "height")
        Add(style, name, value);
    else if (name == "align")
        AddAlignment(style, element, value);
    else if (name == "valign")
        Add(style, "vertical-align", ToLower(value) == "center" ? "middle" : value);
    else if (name == "nowrap")
        Add(style, "white-space", "nowrap");
    else if (name == "bgcolor")
        Add(style, "background-color", Colour(value));
    else if (name == "background")
        Add(style, "background-image", "url(" + value + ")");
    else if (name == "cellspacing")
        Add(style, "border-spacing", value);
    else if (name == "border" && HasBorder(&value))
        Add(style, "border", (value.empty() ? "1" : value) + " solid gray");
    else if (name == "color" || (name == "text" && element.Is("body")))
        Add(style, element.Is("hr") ? "border-top-color" : "color", Colour(value));
    else if (name == "size" && element.Is("hr"))
        Add(style, "border-width", value + " 0 0");
    else if (name == "size" && element.Is("font"))
        Add(style, "font-size", FontSize(value));
    else if (name == "face")
        Add(style, "font-family", value);
    else if (name == "clear")
        Add(style, "clear", ToLower(value) == "all" ? "both" : value);
    else if (name == "hspace" || name == "vspace")
        AddSpace(style, name == "vspace", value);
    else if (name == "type" && (element.Is("ol") || element.Is("ul")))
        Add(style, "list-style-type", Translated(value, kNumberings));
}

void AddFromTable(std::string& style, const Node& cell) {
    const Node* table = cell.Parent();
    while (table && !table->Is("table"))
        table = table->Parent();
    if (!table)
        return;
    if (const std::string* padding = table->Attribute("cellpadding"))
        Add(style, "padding", *padding);
    if (HasBorder(table->Attribute("border")))
        Add(style, "border", "1px solid gray");
}

} // namespace

std::string AttributeStyles(const Node& element) {
    std::string style;
    if (element.Is("td") || element.Is("th"))
        AddFromTable(style, element);
    for (const auto& [name, value] : element.Attributes())
        AddOwn(style, element, name, value);
    return style;
}

} // namespace Platform::Html
