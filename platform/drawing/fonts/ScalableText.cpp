#include "platform/drawing/fonts/ScalableText.h"

#include "platform/drawing/fonts/TextLine.h"
#include "platform/drawing/vector/RecordedLetters.h"
#include "platform/text/CodePages.h"

#include <cairo-ft.h>

namespace Platform {
namespace {

/// Letters that follow each other and come from one file.
struct Run {
    const FontFile* file = nullptr;
    std::string text;
    std::vector<cairo_glyph_t> glyphs;
    std::vector<cairo_text_cluster_t> clusters;
};

cairo_font_face_t* CairoFaceOf(const FontFile& file) {
    static std::mutex mutex;
    static auto& faces = *new std::map<FontFile, cairo_font_face_t*>; // Recordings refer to them until the very end.
    const std::lock_guard lock(mutex);
    cairo_font_face_t*& face = faces[file];
    if (!face) {
        FcPattern* pattern = FcPatternCreate();
        FcPatternAddString(pattern, FC_FILE, reinterpret_cast<const FcChar8*>(file.path.c_str()));
        FcPatternAddInteger(pattern, FC_INDEX, file.index);
        face = cairo_ft_font_face_create_for_pattern(pattern);
        FcPatternDestroy(pattern);
    }
    return face;
}

void SelectUnhinted(cairo_t* cairo, OutlinePoint em) {
    cairo_matrix_t size;
    cairo_matrix_init_scale(&size, em.x, em.y);
    cairo_set_font_matrix(cairo, &size);

    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    cairo_set_font_options(cairo, options);
    cairo_font_options_destroy(options);
}

/// Calls `visit(character, units, distance)`.
template <class Visit>
void ForEachCharacter(FontFace& face, std::wstring_view text, std::span<const double> distances, Visit visit) {
    LetterSetter setter(face);
    for (std::size_t index = 0, count = 0; index < text.size(); ++count) {
        const std::size_t start = index;
        const char32_t character = NextCharacter(text, index);
        visit(character, text.substr(start, index - start),
              distances.empty() ? setter.Add(character) : distances[count]);
    }
}

std::vector<Run> ToRuns(FontFace& face, std::wstring_view text, double x, double y, std::span<const double> distances) {
    std::vector<Run> runs;
    ForEachCharacter(face, text, distances, [&](char32_t character, std::wstring_view units, double distance) {
        const ScalableGlyph glyph = face.Scalable(character);
        if (!glyph.file)
            return;
        if (runs.empty() || runs.back().file != glyph.file)
            runs.push_back({glyph.file});

        // Cairo stops drawing altogether at a text that it takes for malformed.
        const std::string bytes = ToUtf8(units);
        runs.back().text += bytes;
        runs.back().glyphs.push_back({glyph.index, x + distance, y});
        runs.back().clusters.push_back({static_cast<int>(bytes.size()), 1});
    });
    return runs;
}

std::vector<std::pair<char32_t, cairo_rectangle_t>> BoxesOf(FontFace& face, std::wstring_view text, double x, double y,
                                                            std::span<const double> distances) {
    const double top = y - face.Metrics().tmAscent, height = face.Metrics().tmHeight;
    std::vector<std::pair<char32_t, cairo_rectangle_t>> boxes;
    ForEachCharacter(face, text, distances, [&](char32_t character, std::wstring_view, double distance) {
        boxes.push_back({character, {x + distance, top, face.Advance(character), height}});
    });
    return boxes;
}

} // namespace

void ShowScalableText(cairo_t* cairo, FontFace& face, std::wstring_view text, double x, double y,
                      std::span<const double> distances) {
    if (RecordsLetters())
        NoteLetters(cairo, BoxesOf(face, text, x, y, distances));
    SelectUnhinted(cairo, face.Em());
    for (const Run& run : ToRuns(face, text, x, y, distances)) {
        const int count = static_cast<int>(run.glyphs.size());
        cairo_set_font_face(cairo, CairoFaceOf(*run.file));
        cairo_show_text_glyphs(cairo, run.text.data(), static_cast<int>(run.text.size()), run.glyphs.data(), count,
                               run.clusters.data(), count, cairo_text_cluster_flags_t{});
    }
}

} // namespace Platform
