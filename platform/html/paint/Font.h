#pragma once

#include "platform/html/paint/FreeWith.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include <pango/pangocairo.h>

namespace Platform::Html {

struct FontKey {
    std::string families; ///< As in "font-family".
    int size;
    int weight;
    bool italic;
    bool underline;
    bool strikeOut;
    bool forPaper; ///< Not fitted to pixels, so that it scales.
    auto operator<=>(const FontKey&) const = default;
};

/// A font that remembers the words it has shaped. Fonts are shared by all pages and last as long as the process.
class Font {
public:
    static Font& Get(const FontKey& key);

    explicit Font(const FontKey& key);

    int Ascent() const { return m_ascent; }
    int Descent() const { return m_descent; }
    bool IsDecorated() const { return m_key.underline || m_key.strikeOut; }

    int Width(const char* word) { return Shape(word).width; }

    /// In the current colour; (x, y) is the top left corner.
    void Draw(cairo_t* cairo, const char* word, int x, int y);

private:
    struct Run {
        std::unique_ptr<PangoItem, FreeWith<pango_item_free>> item;
        std::unique_ptr<PangoGlyphString, FreeWith<pango_glyph_string_free>> glyphs;
    };

    struct Word {
        int width = 0;
        std::vector<Run> runs;
    };

    const Word& Shape(const char* text);
    Word ShapeAnew(const char* text) const;

    FontKey m_key;
    std::unique_ptr<PangoContext, FreeWith<g_object_unref>> m_context;
    int m_ascent = 0;
    int m_descent = 0;
    std::unordered_map<std::string, Word> m_words;
};

} // namespace Platform::Html
