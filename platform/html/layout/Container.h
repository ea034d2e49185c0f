#pragma once

#include "platform/html/paint/Painter.h"

#include <functional>
#include <map>
#include <stdexcept>

namespace Platform::Html {

/// The space that a page is laid out in. What is not given follows the content.
struct Viewport {
    std::optional<int> width;
    std::optional<int> height;
    bool operator==(const Viewport&) const = default;
};

/// Ends a layout that would take unreasonably long or grow beyond all sizes.
struct LayoutTooCostly : std::runtime_error {
    LayoutTooCostly() : std::runtime_error("the page is too complex to lay out") {}
};

/// The surroundings of one layout: what the layout library asks of its host, and what the boxes have in common.
class Container final : public litehtml::document_container {
public:
    using PictureLoader = std::function<std::shared_ptr<Picture>(const std::string& url)>;
    using RootBuilder = std::function<litehtml::element::ptr(const litehtml::document::ptr& document)>;

    Container(bool forPaper, PictureLoader loadPicture);

    /// The library only makes documents from text; this one gets the tree that `buildRoot` returns instead.
    litehtml::document::ptr MakeDocument(RootBuilder buildRoot);

    /// Each is loaded once; null when there is none.
    Picture* FindPicture(const std::string& url);

    /// Work is counted in steps of about one element placed. Spend throws LayoutTooCostly when none are left.
    void Allow(std::int64_t steps) { m_stepsLeft = steps; }
    void Spend(std::int64_t steps);

    bool IsForPaper() const { return m_forPaper; }

    Viewport viewport;
    /// While intrinsic widths are being found, percentages and automatic margins do not count.
    bool measuring = false;
    /// Set while drawing.
    Painter* painter = nullptr;

private:
    using Handle = litehtml::uint_ptr;

    Handle create_font(const char* families, int size, int weight, litehtml::font_style style, unsigned decoration,
                       litehtml::font_metrics* metrics) override;
    int text_width(const char* text, Handle font) override;
    void transform_text(std::string& text, litehtml::text_transform transform) override;
    int pt_to_px(int points) const override;
    int get_default_font_size() const override;
    const char* get_default_font_name() const override { return "Tahoma"; }
    void get_image_size(const char* url, const char*, litehtml::size& size) override;
    void get_client_rect(litehtml::position& client) const override;
    void get_media_features(litehtml::media_features& media) const override { media = {}; }
    litehtml::element::ptr create_element(const char* tag, const litehtml::string_map& attributes,
                                          const litehtml::document::ptr& document) override;

    void draw_text(Handle, const char* text, Handle font, litehtml::web_color colour,
                   const litehtml::position& place) override;
    void draw_list_marker(Handle, const litehtml::list_marker& marker) override;
    void draw_background(Handle, const litehtml::background_paint& background) override;
    void draw_borders(Handle, const litehtml::borders& borders, const litehtml::position& place, bool) override;
    void set_clip(const litehtml::position& area, const litehtml::border_radiuses& radii, bool, bool) override;
    void del_clip() override { painter->PopClip(); }

    // Fonts are shared and pictures are fetched when needed; sheets, links and the mouse never reach the library.
    void delete_font(Handle) override {}
    void load_image(const char*, const char*, bool) override {}
    void set_caption(const char*) override {}
    void set_base_url(const char*) override {}
    void link(const litehtml::document::ptr&, const litehtml::element::ptr&) override {}
    void on_anchor_click(const char*, const litehtml::element::ptr&) override {}
    void set_cursor(const char*) override {}
    void import_css(std::string&, const std::string&, std::string&) override {}
    void get_language(std::string&, std::string&) const override {}

    bool m_forPaper;
    PictureLoader m_loadPicture;
    RootBuilder m_buildRoot;
    std::map<std::string, std::shared_ptr<Picture>> m_pictures;
    std::int64_t m_stepsLeft = 0;
};

constexpr int kLargestFontSize = 300;

} // namespace Platform::Html
