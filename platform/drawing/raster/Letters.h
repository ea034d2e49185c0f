#pragma once

// While a script plays the user, each surface remembers the letters drawn on it, with the pixels that they left. A
// letter counts for as long as those pixels are there, so nothing that paints over it has to know about this.

#include "platform/drawing/raster/Transfer.h"

#include <map>

namespace Platform {

/// A character that is not white space.
struct Letter {
    char32_t character = 0;
    RECT cell{};         ///< As wide as the letter advances, as high as its line.
    int blankBefore = 0; ///< The width of the white space that was drawn with it.
    int blankAfter = 0;
    bool opens = false;        ///< The first of what one call drew.
    bool closes = false;       ///< The last.
    std::size_t paragraph = 0; ///< Shared by the calls that draw one text; 0 when a call stands for itself.
};

/// Of characters and their cells. The letters beside white space are told how wide it is.
std::vector<Letter> WithoutWhiteSpace(std::span<const Letter> line);

/// From now on, in all threads.
void StartRecordingLetters();

/// Whether letters that the calling thread draws now are to be recorded.
bool RecordsLetters();

/// While it exists, the calls of this thread that draw text draw pieces of one paragraph.
class TextParagraph {
public:
    /// The key is not 0, and is the same when the paragraph is painted again.
    explicit TextParagraph(std::size_t key);
    ~TextParagraph();
    TextParagraph(const TextParagraph&) = delete;
    TextParagraph& operator=(const TextParagraph&) = delete;

private:
    std::size_t m_outer;
};

/// The letters of one surface.
class Letters {
public:
    /// Lets `draw` paint the letters of some lines within the clip region.
    static void Record(Surface& surface, const Region& clip, std::span<const Letter> letters,
                       const std::function<void()>& draw);

    /// To be called when the pixels have arrived in another surface.
    static void Carry(const Transfer& transfer, Surface& target, const Region& clip);

    /// Those whose middle was drawn, and that can still be read.
    static std::vector<Letter> Legible(const Surface& surface);

private:
    /// What a pixel of a letter's cell is. Where the letter was clipped, that is unknown.
    enum class Role : BYTE { Unknown, Ground, Fringe, Ink };

    struct Sample {
        Pixel colour = 0;
        Role role = Role::Unknown;
    };

    struct Imprint {
        Letter letter;
        RECT drawn{};                ///< Bounds of what the last drawing reached.
        std::vector<Sample> samples; ///< The cell's, row after row.

        Imprint(const Letter& placed, const RECT& bounds);
        Sample& At(int x, int y);
        Role RoleAt(POINT point) const;

        /// Calls `visit(sample, x, y)` for those that are known.
        template <class Self, class Visit>
        static void ForEachKnown(Self& imprint, Visit visit);

        void FindInk(const Surface& after);
        bool HasInk() const;
        bool StandsOut() const;
        bool IsOn(const Surface& surface) const;
    };

    /// The y and the x of a cell's middle.
    using Place = std::pair<LONG, LONG>;

    static std::optional<Imprint> Take(const Letter& letter, const Surface& surface, const Region& clip);
    static std::optional<Imprint> Moved(const Imprint& imprint, const Transfer& transfer, const Surface& target,
                                        const Region& clip);
    static void Put(Surface& surface, std::vector<Imprint> imprints);
    void Complete(Imprint& imprint) const;

    /// Removes those with their middle in the area for which `goes` holds.
    void Remove(const RECT& area, const std::function<bool(const Imprint&)>& goes);

    std::map<Place, Imprint> m_imprints;
};

} // namespace Platform
