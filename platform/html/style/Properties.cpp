#include "platform/html/style/Properties.h"

#include "platform/html/style/Cursors.h"
#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"

#include <cmath>
#include <functional>
#include <map>
#include <span>

namespace Platform::Html {
namespace {

using Text = std::string_view;

template <class Value>
struct Keyword {
    Text name;
    Value value;
};

constexpr float kLargestFontSize = 300;
constexpr float kFontSizeStep = 1.2f;
constexpr float kLightestBold = 600;

// clang-format off
constexpr Keyword<Display> kDisplays[] = {
    {"none", Display::None}, {"inline", Display::Inline}, {"inline-block", Display::InlineBlock},
    {"inline-table", Display::InlineTable}, {"block", Display::Block}, {"list-item", Display::ListItem},
    {"table", Display::Table}, {"table-caption", Display::Caption}, {"table-row-group", Display::RowGroup},
    {"table-header-group", Display::RowGroup}, {"table-footer-group", Display::RowGroup}, {"table-row", Display::Row},
    {"table-cell", Display::Cell}};
constexpr Keyword<Position> kPositions[] = {
    {"static", Position::Static}, {"relative", Position::Relative}, {"absolute", Position::Absolute},
    {"fixed", Position::Fixed}};
constexpr Keyword<FloatSide> kFloatSides[] = {
    {"none", FloatSide::None}, {"left", FloatSide::Left}, {"right", FloatSide::Right}, {"both", FloatSide::Both}};
constexpr Keyword<Overflow> kOverflows[] = {
    {"visible", Overflow::Visible}, {"none", Overflow::Unlimited}, {"hidden", Overflow::Hidden},
    {"auto", Overflow::Auto}, {"scroll", Overflow::Scroll}};
constexpr Keyword<TextAlign> kTextAligns[] = {
    {"left", TextAlign::Left}, {"center", TextAlign::Centre}, {"right", TextAlign::Right},
    {"justify", TextAlign::Justify}, {"-html-center", TextAlign::CentreAll}, {"-html-right", TextAlign::RightAll}};
constexpr Keyword<VerticalAlign> kVerticalAligns[] = {
    {"baseline", VerticalAlign::Baseline}, {"middle", VerticalAlign::Middle}, {"top", VerticalAlign::Top},
    {"bottom", VerticalAlign::Bottom}, {"text-top", VerticalAlign::TextTop}, {"text-bottom", VerticalAlign::TextBottom},
    {"sub", VerticalAlign::Sub}, {"super", VerticalAlign::Super}, {"-html-middle", VerticalAlign::OnBaseline}};
constexpr Keyword<WhiteSpace> kWhiteSpaces[] = {
    {"normal", WhiteSpace::Normal}, {"nowrap", WhiteSpace::NoWrap}, {"pre-line", WhiteSpace::PreLine},
    {"pre", WhiteSpace::Pre}, {"pre-wrap", WhiteSpace::PreWrap}};
constexpr Keyword<TextTransform> kTransforms[] = {
    {"none", TextTransform::None}, {"uppercase", TextTransform::Upper}, {"lowercase", TextTransform::Lower},
    {"capitalize", TextTransform::Capitalize}};
constexpr Keyword<ListStyle> kListStyles[] = {
    {"none", ListStyle::None}, {"disc", ListStyle::Disc}, {"circle", ListStyle::Circle}, {"square", ListStyle::Square},
    {"decimal", ListStyle::Decimal}, {"lower-alpha", ListStyle::LowerAlpha}, {"upper-alpha", ListStyle::UpperAlpha},
    {"lower-roman", ListStyle::LowerRoman}, {"upper-roman", ListStyle::UpperRoman}};
constexpr Keyword<BorderStyle> kBorderStyles[] = {
    {"none", BorderStyle::None}, {"hidden", BorderStyle::None}, {"dotted", BorderStyle::Dotted},
    {"dashed", BorderStyle::Dashed}, {"solid", BorderStyle::Solid}, {"double", BorderStyle::Solid},
    {"inset", BorderStyle::Solid}, {"outset", BorderStyle::Solid}, {"groove", BorderStyle::Solid},
    {"ridge", BorderStyle::Solid}};
constexpr Keyword<Repeat> kRepeats[] = {
    {"repeat", Repeat::Both}, {"repeat-x", Repeat::Across}, {"repeat-y", Repeat::Down}, {"no-repeat", Repeat::None},
    {"expand", Repeat::Expand}};
constexpr Keyword<PictureFit> kFits[] = {{"cover", PictureFit::Cover}, {"contain", PictureFit::Contain}};
constexpr Keyword<int> kBorderWidths[] = {{"thin", 1}, {"medium", 3}, {"thick", 5}};
constexpr Keyword<float> kFontSizes[] = {
    {"xx-small", 9}, {"x-small", 10}, {"small", 13}, {"medium", 16}, {"large", 18}, {"x-large", 24}, {"xx-large", 32}};
constexpr Keyword<bool> kWeights[] = {{"normal", false}, {"lighter", false}, {"bold", true}, {"bolder", true}};
constexpr Keyword<bool> kSlants[] = {{"normal", false}, {"italic", true}, {"oblique", true}};
constexpr Keyword<Length> kWidths[] = {
    {"min-intrinsic", {Length::Unit::Least}}, {"max-intrinsic", {Length::Unit::Most}}};
constexpr Keyword<Length> kPlaces[] = {
    {"left", kZeroLength}, {"top", kZeroLength}, {"center", {Length::Unit::Percent, 50}},
    {"right", {Length::Unit::Percent, 100}}, {"bottom", {Length::Unit::Percent, 100}}};
// clang-format on

template <class Target, class Value>
bool Assign(Target& target, const std::optional<Value>& value) {
    if (value)
        target = static_cast<Target>(*value);
    return value.has_value();
}

template <class Value, std::size_t Count>
bool Choose(Value& target, Text value, const Keyword<Value> (&keywords)[Count]) {
    const auto* found = std::ranges::find(keywords, value, &Keyword<Value>::name);
    return found != std::end(keywords) && Assign(target, std::optional(found->value));
}

bool Switch(bool& target, Text value, Text off, Text on) {
    target = value == on;
    return target || value == off;
}

bool ReadLength(Length& target, Text value, const ComputedStyle& style) {
    return Assign(target, ParseLength(value, style.text.fontSize));
}

bool ReadOffset(Length& target, Text value, const ComputedStyle& style) {
    target = {};
    return value == "auto" || ReadLength(target, value, style);
}

bool ReadSize(Length& target, Text value, const ComputedStyle& style) {
    return ReadOffset(target, value, style) && target.value >= 0;
}

bool ReadLimit(Length& target, Text value, const ComputedStyle& style) {
    return ReadSize(target, value == "none" ? "auto" : value, style);
}

bool ReadWidth(Length& target, Text value, const ComputedStyle& style) {
    return Choose(target, value, kWidths) || ReadLimit(target, value, style);
}

bool ReadFontSize(ComputedStyle& style, Text value) {
    float& size = style.text.fontSize;
    if (value == "smaller" || value == "larger")
        size *= value == "larger" ? kFontSizeStep : 1 / kFontSizeStep;
    else if (const auto length = ParseLength(value, size); length && length->value >= 0)
        size = length->OrZero(size);
    else if (!Choose(size, value, kFontSizes))
        return false;
    size = std::min(size, kLargestFontSize);
    return true;
}

bool ReadFontWeight(ComputedStyle& style, Text value) {
    const auto weight = ParseNumber(value);
    style.text.isBold = weight >= kLightestBold;
    return weight || Choose(style.text.isBold, value, kWeights);
}

bool ReadLineHeight(ComputedStyle& style, Text value) {
    Length& height = style.text.lineHeight;
    if (value == "normal")
        height = {};
    else if (const auto factor = ParseNumber(value))
        height = {Length::Unit::Percent, *factor * 100};
    else if (ReadLength(height, value, style))
        height = {Length::Unit::Px, height.OrZero(style.text.fontSize)};
    else
        return false;
    return height.value >= 0;
}

bool ReadDecoration(ComputedStyle& style, Text value) {
    const auto words = WordsOf(value);
    style.text.isUnderlined = std::ranges::count(words, "underline") != 0;
    const bool strikesOut = std::ranges::count(words, "line-through") != 0;
    // What is struck out stays so to its last word.
    style.text.isStruckOut |= strikesOut;
    return value == "none" || std::ssize(words) == style.text.isUnderlined + strikesOut;
}

bool ReadVerticalAlign(ComputedStyle& style, Text value) {
    style.verticalAlign = VerticalAlign::Raised;
    return Choose(style.verticalAlign, value, kVerticalAligns) || ReadLength(style.raise, value, style);
}

/// One length for both, or one for each.
bool ReadPair(Length& first, Length& second, Text value, const ComputedStyle& style) {
    const auto words = WordsOf(value);
    return (words.size() == 1 || words.size() == 2) && ReadSize(first, words.front(), style) &&
           ReadSize(second, words.back(), style);
}

bool ReadSpacing(ComputedStyle& style, Text value) {
    Length across, down;
    const bool isSound = ReadPair(across, down, value, style) && across.IsPx() && down.IsPx();
    style.text.columnSpacing = std::floor(across.value);
    style.text.rowSpacing = std::floor(down.value);
    return isSound;
}

bool ReadBackgroundSize(ComputedStyle& style, Text value) {
    Background& background = style.background;
    if (WordsOf(value).size() == 1)
        return Choose(background.fit, value, kFits) || ReadSize(background.width, value, style);
    return ReadPair(background.width, background.height, value, style);
}

/// Where the picture lies, or the four sides of its rim.
bool ReadBackgroundPosition(ComputedStyle& style, Text value) {
    const auto words = WordsOf(value);
    std::vector<Length> lengths;
    for (const Text word : words) {
        if (Length& length = lengths.emplace_back(); !Choose(length, word, kPlaces) && !ReadLength(length, word, style))
            return false;
    }
    if (lengths.empty() || lengths.size() > kSideCount)
        return false;

    Background& background = style.background;
    for (int side = 0; side < kSideCount; ++side)
        background.rim[side] = std::max(0, static_cast<int>(lengths[IndexForSide(side, lengths.size())].OrZero(0)));

    background.x = lengths[0];
    background.y = lengths.size() > 1 ? lengths[1] : Length{Length::Unit::Percent, 50};
    if (IsOneOf(words[0], {"top", "bottom"}) || (words.size() > 1 && IsOneOf(words[1], {"left", "right"})))
        std::swap(background.x, background.y);
    return true;
}

bool ReadPicture(ComputedStyle& style, Text value) {
    style.background.picture = value == "none" ? "" : UrlOf(value);
    return value == "none" || value.starts_with("url(");
}

bool ReadBorderWidth(int& width, Text value, const ComputedStyle& style) {
    Length length;
    if (!ReadSize(length, value, style) || !length.IsPx())
        return Choose(width, value, kBorderWidths);
    width = length.value > 0 ? std::max(1, static_cast<int>(length.value)) : 0;
    return true;
}

bool ReadBorderColour(Border& border, Text value) {
    border.colour = ParseColour(value);
    return border.colour || value == "currentcolor";
}

struct Property {
    Text name;
    bool (*read)(ComputedStyle& s, Text v);
};

constexpr Property kInheritedProperties[] = {
    {"font-size", ReadFontSize},
    {"font-weight", ReadFontWeight},
    {"font-style", [](auto& s, Text v) { return Choose(s.text.isItalic, v, kSlants); }},
    {"font-family", [](auto& s, Text v) { return !(s.text.fontFamilies = v).empty(); }},
    {"line-height", ReadLineHeight},
    {"color", [](auto& s, Text v) { return Assign(s.text.colour, ParseColour(v)); }},
    {"text-decoration", ReadDecoration},
    {"text-align", [](auto& s, Text v) { return Choose(s.text.align, v, kTextAligns); }},
    {"text-indent", [](auto& s, Text v) { return ReadLength(s.text.indent, v, s); }},
    {"text-transform", [](auto& s, Text v) { return Choose(s.text.transform, v, kTransforms); }},
    {"white-space", [](auto& s, Text v) { return Choose(s.text.whiteSpace, v, kWhiteSpaces); }},
    {"word-wrap", [](auto& s, Text v) { return Switch(s.text.breaksLongWords, v, "normal", "break-word"); }},
    {"visibility", [](auto& s, Text v) { return Switch(s.text.isVisible, v, "hidden", "visible"); }},
    {"list-style-type", [](auto& s, Text v) { return Choose(s.text.listStyle, v, kListStyles); }},
    {"list-style-position", [](auto& s, Text v) { return Switch(s.text.hasMarkerInside, v, "outside", "inside"); }},
    {"border-collapse", [](auto& s, Text v) { return Switch(s.text.collapsesBorders, v, "separate", "collapse"); }},
    {"border-spacing", ReadSpacing},
    {"cursor", [](auto& s, Text v) { return Assign(s.text.cursor, FindCursor(v)); }},
};

constexpr Property kOwnProperties[] = {
    {"display", [](auto& s, Text v) { return Choose(s.display, v, kDisplays); }},
    {"position", [](auto& s, Text v) { return Choose(s.position, v, kPositions); }},
    {"z-index", [](auto& s, Text v) { return v == "auto" || Assign(s.zIndex, ParseNumber(v)); }},
    {"float", [](auto& s, Text v) { return v != "both" && Choose(s.floatSide, v, kFloatSides); }},
    {"clear", [](auto& s, Text v) { return Choose(s.clear, v, kFloatSides); }},
    {"overflow-x", [](auto& s, Text v) { return Choose(s.overflowX, v, kOverflows); }},
    {"overflow-y", [](auto& s, Text v) { return Choose(s.overflowY, v, kOverflows); }},
    {"vertical-align", ReadVerticalAlign},
    {"width", [](auto& s, Text v) { return ReadWidth(s.width, v, s); }},
    {"min-width", [](auto& s, Text v) { return ReadWidth(s.minWidth, v, s); }},
    {"max-width", [](auto& s, Text v) { return ReadWidth(s.maxWidth, v, s); }},
    {"height", [](auto& s, Text v) { return ReadSize(s.height, v, s); }},
    {"min-height", [](auto& s, Text v) { return ReadSize(s.minHeight, v, s); }},
    {"max-height", [](auto& s, Text v) { return ReadLimit(s.maxHeight, v, s); }},
    {"box-sizing", [](auto& s, Text v) { return Switch(s.sizesBorderBox, v, "content-box", "border-box"); }},
    {"table-layout", [](auto& s, Text v) { return Switch(s.hasFixedColumns, v, "auto", "fixed"); }},
    {"background-color", [](auto& s, Text v) { return Assign(s.background.colour, ParseColour(v)); }},
    {"background-image", ReadPicture},
    {"background-repeat", [](auto& s, Text v) { return Choose(s.background.repeat, v, kRepeats); }},
    {"background-position", ReadBackgroundPosition},
    {"background-size", ReadBackgroundSize},
    {"behavior", [](auto& s, Text v) { return !(s.behavior = v).empty(); }},
};

using Readers = std::map<std::string, std::function<bool(ComputedStyle&, Text)>, std::less<>>;

void AddSide(Readers& readers, int side) {
    const std::string name(kSideNames[side]);
    const std::string border = "border-" + name;
    readers[name] = [=](auto& s, Text v) { return ReadOffset(s.offset[side], v, s); };
    readers["margin-" + name] = [=](auto& s, Text v) { return ReadOffset(s.margin[side], v, s); };
    readers["padding-" + name] = [=](auto& s, Text v) { return ReadSize(s.padding[side], v, s); };
    readers[border + "-width"] = [=](auto& s, Text v) { return ReadBorderWidth(s.border[side].width, v, s); };
    readers[border + "-style"] = [=](auto& s, Text v) { return Choose(s.border[side].style, v, kBorderStyles); };
    readers[border + "-color"] = [=](auto& s, Text v) { return ReadBorderColour(s.border[side], v); };
    readers["border-" + std::string(kCornerNames[side]) + "-radius"] = [=](auto& s, Text v) {
        return ReadSize(s.radii[side], v, s);
    };
}

Readers MakeReaders() {
    Readers readers;
    for (const auto properties : {std::span<const Property>(kInheritedProperties), {kOwnProperties}}) {
        for (const Property& property : properties)
            readers.emplace(property.name, property.read);
    }
    for (int side = 0; side < kSideCount; ++side)
        AddSide(readers, side);
    return readers;
}

const Readers& AllReaders() {
    static const Readers readers = MakeReaders();
    return readers;
}

} // namespace

bool ApplyProperty(ComputedStyle& style, std::string_view name, std::string_view value) {
    const auto reader = AllReaders().find(name);
    return reader != AllReaders().end() && reader->second(style, value);
}

bool IsUnderstood(std::string_view name, std::string_view value) {
    ComputedStyle scratch;
    return value == "inherit" ? AllReaders().contains(name) : ApplyProperty(scratch, name, value);
}

bool IsInherited(std::string_view name) {
    return std::ranges::count(kInheritedProperties, name, &Property::name) != 0;
}

} // namespace Platform::Html
