#include "platform/drawing/vector/RecordedLetters.h"

#include <cmath>

namespace Platform {
namespace {

using Notes = std::vector<Letter>;

/// Null for a surface that is no recording.
Notes* NotesOn(cairo_surface_t* surface) {
    static const cairo_user_data_key_t key{};
    if (cairo_surface_get_type(surface) != CAIRO_SURFACE_TYPE_RECORDING)
        return nullptr;
    auto* notes = static_cast<Notes*>(cairo_surface_get_user_data(surface, &key));
    if (!notes) {
        notes = new Notes;
        cairo_surface_set_user_data(surface, &key, notes, [](void* owned) { delete static_cast<Notes*>(owned); });
    }
    return notes;
}

RECT ToDevice(cairo_t* cairo, const cairo_rectangle_t& box) {
    double left = box.x, top = box.y, right = box.x + box.width, bottom = box.y + box.height;
    cairo_user_to_device(cairo, &left, &top);
    cairo_user_to_device(cairo, &right, &bottom);
    const auto round = [](double value) { return static_cast<int>(std::lround(value)); };
    return {round(left), round(top), round(right), round(bottom)};
}

Letter Placed(Letter letter, cairo_t* cairo, POINT corner) {
    const RECT& cell = letter.cell;
    for (int* blank : {&letter.blankBefore, &letter.blankAfter})
        *blank = *blank ? std::max(Width(ToDevice(cairo, {0, 0, static_cast<double>(*blank), 0})), 1) : 0;
    letter.cell = Shifted(ToDevice(cairo, {static_cast<double>(cell.left), static_cast<double>(cell.top),
                                           static_cast<double>(Width(cell)), static_cast<double>(Height(cell))}),
                          Widen(corner));
    return letter;
}

} // namespace

void NoteLetters(cairo_t* cairo, std::span<const std::pair<char32_t, cairo_rectangle_t>> line) {
    Notes* notes = NotesOn(cairo_get_target(cairo));
    cairo_matrix_t matrix;
    cairo_get_matrix(cairo, &matrix);
    if (!notes || matrix.yx != 0)
        return;
    std::vector<Letter> letters;
    for (const auto& [character, box] : line)
        letters.push_back({character, ToDevice(cairo, box)});
    std::ranges::copy(WithoutWhiteSpace(letters), std::back_inserter(*notes));
}

void PlayLetters(const DeviceContext& context, cairo_t* cairo, cairo_surface_t* recording,
                 const std::function<void()>& play) {
    const Region clip = context.ScaledClip();
    const Notes* notes = RecordsLetters() && !clip.IsEmpty() ? NotesOn(recording) : nullptr;
    if (!notes || notes->empty())
        return play();

    const POINT corner = context.Sheet() ? POINT{} : POINT{clip.Bounds().left, clip.Bounds().top};
    Notes placed;
    for (const Letter& letter : *notes) {
        placed.push_back(Placed(letter, cairo, corner));
        // A paragraph's key is only unique among the texts that exist at the same time.
        if (letter.paragraph)
            placed.back().paragraph ^= reinterpret_cast<std::size_t>(recording);
    }
    if (!context.Sheet())
        return Letters::Record(*context.Backing(), clip, placed, play);
    play();
    if (Notes* outer = NotesOn(context.Sheet()->surface.get()))
        std::ranges::copy(placed, std::back_inserter(*outer));
}

} // namespace Platform
