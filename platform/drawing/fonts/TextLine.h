#pragma once

#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/fonts/FontFace.h"
#include "platform/drawing/raster/Letters.h"

#include <string_view>

namespace Platform {

/// The face of the context's selected font.
FontFace& SelectedFace(DeviceContext& context);

/// Whether a text may not be cut before this element, because it is the second half of a character.
bool SplitsCharacter(std::wstring_view text, std::size_t index);

/// The character that starts at `index`, which moves past it.
char32_t NextCharacter(std::wstring_view text, std::size_t& index);

/// Sets characters one after the other along a line.
class LetterSetter {
public:
    explicit LetterSetter(FontFace& face) : m_face(face) {}

    /// Returns where it starts.
    double Add(char32_t character);
    double End() const { return m_end; }

private:
    FontFace& m_face;
    char32_t m_last = 0; ///< 0 before the first.
    double m_end = 0;
};

double ExactTextWidth(FontFace& face, std::wstring_view text);

/// To the nearest pixel.
Coordinate TextWidth(FontFace& face, std::wstring_view text);

/// One line of text in a context's colours, about to be drawn. It refers to the context and the text.
class TextLine {
public:
    /// `anchor` is the surface's unit that the alignment refers to. `advances` may be null. For a path, the face has
    /// to be the selected one.
    TextLine(DeviceContext& context, FontFace& face, std::wstring_view text, const int* advances, Point anchor,
             UINT align);

    /// Draws the line within the clip region, which is part of the context's; or records it in the context's path.
    void Draw(const Region& clip) const;

    /// Draws a rule in the text colour between two distances from the start of the line.
    void DrawRule(const Region& clip, Rule rule, Coordinate from, Coordinate to) const;

private:
    /// The surface's pixel so far along the line and so far below its baseline, both in units.
    Point At(Coordinate along, Coordinate below) const;

    /// The surface's pixel on the baseline so many pixels along the line.
    Point PixelAt(Coordinate along) const;
    Point Turned(double along, double below) const;
    FontFace& FaceInPixels() const { return m_fineFace ? *m_fineFace : m_face; }

    /// Calls `visit(character, distance)` for each character; returns the line's width.
    template <class Visit>
    Coordinate ForEachCharacter(Visit visit) const;

    /// Where the characters of a level line stand.
    std::vector<Letter> Cells() const;

    void PaintGlyphs(const Region& clip) const;
    void ShowScalable(const Region& clip) const;
    void Record() const;
    void FillBand(const Region& clip, Rule band, Coordinate from, Coordinate to, COLORREF colour) const;

    DeviceContext& m_context;
    const Fineness m_fineness;
    FontFace& m_face;
    const std::shared_ptr<FontFace> m_fineFace; ///< The same for the surface's pixels; null when they are units.
    std::wstring_view m_text;
    const int* m_advances;
    Point m_anchor;
    int m_angle;
    OutlinePoint m_direction;
    Coordinate m_width;
    Point m_start{}; ///< From the anchor to the start of the baseline, along the line and below it.
};

} // namespace Platform
