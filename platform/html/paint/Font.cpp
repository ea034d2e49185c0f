#include "platform/html/paint/Font.h"

#include "platform/drawing/Internal.h"
#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"

#include <cstring>
#include <map>

namespace Platform::Html {
namespace {

constexpr std::size_t kMostWords = 2048;
constexpr int kSizePerLineThickness = 14;

std::string ToValidUtf8(const std::string& text) {
    return std::unique_ptr<char, FreeWith<g_free>>(g_utf8_make_valid(text.c_str(), -1)).get();
}

std::string InstalledFamilies(std::string_view families) {
    std::string installed;
    for (const std::string_view family : SplitAtTopLevel(families, ","))
        installed += MapFontFamily(Unquote(family)) + ",";
    return ToValidUtf8(installed + MapFontFamily(""));
}

void SetOptions(PangoContext* context, bool forPaper) {
    const std::unique_ptr<cairo_font_options_t, FreeWith<cairo_font_options_destroy>> options(
        cairo_font_options_create());
    cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options.get(), forPaper ? CAIRO_HINT_STYLE_NONE : CAIRO_HINT_STYLE_SLIGHT);
    cairo_font_options_set_hint_metrics(options.get(), forPaper ? CAIRO_HINT_METRICS_OFF : CAIRO_HINT_METRICS_ON);
    pango_cairo_context_set_font_options(context, options.get());
}

} // namespace

Font& Font::Get(const FontKey& key) {
    // Never destroyed: shared styles point at fonts until the very end.
    static auto& fonts = *new std::map<FontKey, Font>;
    return fonts.try_emplace(key, key).first->second;
}

Font::Font(const FontKey& key)
    : m_key(key), m_context(pango_font_map_create_context(pango_cairo_font_map_get_default())) {
    const std::unique_ptr<PangoFontDescription, FreeWith<pango_font_description_free>> description(
        pango_font_description_new());
    pango_font_description_set_family(description.get(), InstalledFamilies(key.families).c_str());
    pango_font_description_set_absolute_size(description.get(), key.size * PANGO_SCALE);
    pango_font_description_set_weight(description.get(), static_cast<PangoWeight>(key.weight));
    pango_font_description_set_style(description.get(), key.italic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
    SetOptions(m_context.get(), key.forPaper);
    pango_context_set_font_description(m_context.get(), description.get());

    const Word sample = ShapeAnew("x");
    PangoRectangle line{};
    if (!sample.runs.empty())
        pango_glyph_string_extents(sample.runs[0].glyphs.get(), sample.runs[0].item->analysis.font, nullptr, &line);
    m_ascent = PANGO_PIXELS(PANGO_ASCENT(line));
    m_descent = PANGO_PIXELS(PANGO_DESCENT(line));
}

const Font::Word& Font::Shape(const char* text) {
    if (const auto known = m_words.find(text); known != m_words.end())
        return known->second;
    if (m_words.size() >= kMostWords)
        m_words.clear();
    return m_words[text] = ShapeAnew(ToValidUtf8(text).c_str());
}

Font::Word Font::ShapeAnew(const char* text) const {
    const int length = static_cast<int>(std::strlen(text));
    const std::unique_ptr<GList, FreeWith<g_list_free>> items(
        pango_itemize(m_context.get(), text, 0, length, nullptr, nullptr));
    Word word;
    int width = 0;
    for (const GList* link = items.get(); link; link = link->next) {
        Run& run = word.runs.emplace_back();
        run.item.reset(static_cast<PangoItem*>(link->data));
        run.glyphs.reset(pango_glyph_string_new());
        pango_shape_with_flags(text + run.item->offset, run.item->length, text, length, &run.item->analysis,
                               run.glyphs.get(), m_key.forPaper ? PANGO_SHAPE_NONE : PANGO_SHAPE_ROUND_POSITIONS);
        width += pango_glyph_string_get_width(run.glyphs.get());
    }
    word.width = PANGO_PIXELS(width);
    return word;
}

void Font::Draw(cairo_t* cairo, const char* text, int x, int y) {
    const Word& word = Shape(text);
    const int baseline = y + m_ascent;
    double left = x;
    for (const Run& run : word.runs) {
        cairo_move_to(cairo, left, baseline);
        pango_cairo_show_glyph_string(cairo, run.item->analysis.font, run.glyphs.get());
        left += pango_units_to_double(pango_glyph_string_get_width(run.glyphs.get()));
    }
    cairo_new_path(cairo);

    const int thickness = std::max(1, m_key.size / kSizePerLineThickness);
    if (m_key.underline)
        cairo_rectangle(cairo, x, baseline + thickness, word.width, thickness);
    if (m_key.strikeOut)
        cairo_rectangle(cairo, x, baseline - m_ascent / 3 - thickness / 2, word.width, thickness);
    cairo_fill(cairo);
}

} // namespace Platform::Html
