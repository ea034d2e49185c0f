#include "platform/html/layout/Container.h"

#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/html/paint/Font.h"
#include "platform/html/paint/Picture.h"

#include <utility>

namespace Platform::Html {
namespace {

constexpr int kDefaultFontSize = 12;
constexpr int kPxInInch = 96;
constexpr int kPointsInInch = 72;

Font& FontOf(litehtml::uint_ptr handle) {
    return *reinterpret_cast<Font*>(handle);
}

/// The part of the box that the picture's copies cover.
RECT TiledArea(const litehtml::background_paint& background, const RECT& tile) {
    RECT area = ToRect(background.clip_box);
    if (background.repeat == litehtml::background_repeat_repeat_x)
        area = {area.left, tile.top, area.right, tile.bottom};
    if (background.repeat == litehtml::background_repeat_repeat_y)
        area = {tile.left, area.top, tile.right, area.bottom};
    return area;
}

} // namespace

Container::Container(bool forPaper, PictureLoader loadPicture)
    : m_forPaper(forPaper), m_loadPicture(std::move(loadPicture)) {}

litehtml::document::ptr Container::MakeDocument(RootBuilder buildRoot) {
    static litehtml::context withoutSheets;
    // The library would leak its parser's tree if an exception passed through it.
    std::exception_ptr failure;
    m_buildRoot = [&](const litehtml::document::ptr& document) -> litehtml::element::ptr {
        try {
            return buildRoot(document);
        } catch (...) {
            failure = std::current_exception();
            return nullptr;
        }
    };
    auto document = litehtml::document::createFromUTF8("", this, &withoutSheets);
    if (failure)
        std::rethrow_exception(failure);
    return document;
}

litehtml::element::ptr Container::create_element(const char*, const litehtml::string_map&,
                                                 const litehtml::document::ptr& document) {
    const RootBuilder buildRoot = std::exchange(m_buildRoot, nullptr);
    return buildRoot ? buildRoot(document) : nullptr;
}

Picture* Container::FindPicture(const std::string& url) {
    const auto [entry, isNew] = m_pictures.try_emplace(url);
    if (isNew && !url.empty())
        entry->second = m_loadPicture(url);
    return entry->second.get();
}

void Container::Spend(std::int64_t steps) {
    m_stepsLeft -= steps;
    if (m_stepsLeft < 0)
        throw LayoutTooCostly();
}

Container::Handle Container::create_font(const char* families, int size, int weight, litehtml::font_style style,
                                         unsigned decoration, litehtml::font_metrics* metrics) {
    Font& font = Font::Get({.families = families,
                            .size = std::clamp(size, 1, kLargestFontSize),
                            .weight = weight > PANGO_WEIGHT_MEDIUM ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL,
                            .italic = style == litehtml::fontStyleItalic,
                            .underline = (decoration & litehtml::font_decoration_underline) != 0,
                            .strikeOut = (decoration & litehtml::font_decoration_linethrough) != 0,
                            .forPaper = m_forPaper});
    metrics->ascent = font.Ascent();
    metrics->descent = font.Descent();
    metrics->height = font.Ascent() + font.Descent();
    metrics->x_height = (font.Ascent() + 1) / 2;
    metrics->draw_spaces = font.IsDecorated();
    return reinterpret_cast<Handle>(&font);
}

int Container::text_width(const char* text, Handle font) {
    return FontOf(font).Width(text);
}

void Container::transform_text(std::string& text, litehtml::text_transform transform) {
    if (text.empty() || !g_utf8_validate(text.c_str(), -1, nullptr))
        return;
    const std::size_t length =
        transform == litehtml::text_transform_capitalize ? g_utf8_next_char(text.c_str()) - text.c_str() : text.size();
    const auto change = transform == litehtml::text_transform_lowercase ? g_utf8_strdown : g_utf8_strup;
    text.replace(0, length, std::unique_ptr<char, FreeWith<g_free>>(change(text.c_str(), length)).get());
}

int Container::pt_to_px(int points) const {
    return MulDiv(points, kPxInInch, kPointsInInch);
}

int Container::get_default_font_size() const {
    return kDefaultFontSize;
}

void Container::get_image_size(const char* url, const char*, litehtml::size& size) {
    const Picture* picture = FindPicture(url);
    size.width = picture ? picture->Size().cx : 0;
    size.height = picture ? picture->Size().cy : 0;
}

void Container::get_client_rect(litehtml::position& client) const {
    client = {0, 0, viewport.width.value_or(0), viewport.height.value_or(0)};
}

void Container::draw_text(Handle, const char* text, Handle font, litehtml::web_color colour,
                          const litehtml::position& place) {
    painter->Text(FontOf(font), text, ToRect(place), colour);
}

void Container::draw_list_marker(Handle, const litehtml::list_marker& marker) {
    const RECT place = ToRect(marker.pos);
    if (Picture* picture = FindPicture(marker.image))
        painter->Stretch(*picture, place);
    else if (marker.marker_type == litehtml::list_style_type_square)
        painter->Fill(place, marker.color);
    else if (marker.marker_type != litehtml::list_style_type_none)
        painter->FillEllipse(place, marker.color, marker.marker_type == litehtml::list_style_type_circle);
}

void Container::draw_background(Handle, const litehtml::background_paint& background) {
    const RECT box = ToRect(background.clip_box);
    painter->Fill(box, background.color, background.border_radius);
    Picture* picture = FindPicture(background.image);
    if (!picture)
        return;
    const RECT tile = ToRect(
        {background.position_x, background.position_y, background.image_size.width, background.image_size.height});
    painter->PushClip(box, background.border_radius);
    if (background.repeat == litehtml::background_repeat_no_repeat)
        painter->Stretch(*picture, tile);
    else
        painter->Tile(*picture, tile, TiledArea(background, tile));
    painter->PopClip();
}

void Container::draw_borders(Handle, const litehtml::borders& borders, const litehtml::position& place, bool) {
    painter->Borders(ToRect(place), borders);
}

void Container::set_clip(const litehtml::position& area, const litehtml::border_radiuses& radii, bool, bool) {
    painter->PushClip(ToRect(area), radii);
}

} // namespace Platform::Html
