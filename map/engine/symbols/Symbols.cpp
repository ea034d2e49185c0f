#include "map/engine/symbols/Symbols.h"

#include "map/engine/data/MapText.h"
#include "map/engine/data/stream/DataStream.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <cwchar>

namespace jqMap {

using jqcmp::IDataInputStream;
using jqcmp::IDataOutputStream;

namespace {

constexpr std::size_t kEdgeSize = 6;
constexpr std::size_t kAreaFillSize = 21;
constexpr std::size_t kFont16Size = 50;

constexpr UINT kCompositeLineStyle = 7;
constexpr UINT kStyleWithEdge = 16; // replaces a pen's style, and is added to a brush's
constexpr BYTE kStrikeOutWithEdge = 0x10;

constexpr std::array kFontNumbers{&LOGFONTW::lfHeight, &LOGFONTW::lfWidth, &LOGFONTW::lfEscapement,
                                  &LOGFONTW::lfOrientation, &LOGFONTW::lfWeight};
constexpr std::array kFontBytes{&LOGFONTW::lfItalic,  &LOGFONTW::lfUnderline,     &LOGFONTW::lfStrikeOut,
                                &LOGFONTW::lfCharSet, &LOGFONTW::lfOutPrecision,  &LOGFONTW::lfClipPrecision,
                                &LOGFONTW::lfQuality, &LOGFONTW::lfPitchAndFamily};

SymbolEdge ReadEdge(IDataInputStream& in) {
    return {in.ReadNumber<BYTE>(), in.ReadNumber<COLORREF>(), in.ReadNumber<BYTE>() != 0};
}

void WriteEdge(IDataOutputStream& out, const SymbolEdge& edge) {
    out.WriteNumber<BYTE>(edge.width);
    out.WriteNumber<COLORREF>(edge.colour);
    out.WriteNumber<BYTE>(edge.followsScale);
}

void SetFaceName(LOGFONTW& font, std::wstring_view face) {
    std::ranges::fill(font.lfFaceName, L'\0');
    face.copy(font.lfFaceName, LF_FACESIZE - 1);
}

LOGFONTW FontFrom16(IDataInputStream& in) {
    LOGFONTW font{};
    for (const auto number : kFontNumbers)
        font.*number = in.ReadNumber<SHORT>();
    for (const auto byte : kFontBytes)
        font.*byte = in.ReadNumber<BYTE>();
    char face[LF_FACESIZE];
    in.ReadExactly(face, sizeof face);
    SetFaceName(font, FromMapText({face, strnlen(face, sizeof face)}));
    return font;
}

void FontTo16(IDataOutputStream& out, const LOGFONTW& font) {
    for (const auto number : kFontNumbers)
        out.WriteNumber<SHORT>(font.*number);
    for (const auto byte : kFontBytes)
        out.WriteNumber<BYTE>(font.*byte);
    std::string face = ToMapText({font.lfFaceName, wcsnlen(font.lfFaceName, LF_FACESIZE)});
    face.resize(LF_FACESIZE);
    out.Write(face.data(), LF_FACESIZE);
}

/// Reads what follows the header of a composite line. Its last pen, or the given one when it has none.
LOGPEN ReduceCompositeLine(IDataInputStream& in, LOGPEN pen) {
    constexpr char kPenTag = 'M';
    for (int left = in.ReadNumber<SHORT>(); left > 0; --left) {
        std::size_t length = in.ReadNumber<WORD>();
        if (in.ReadNumber<char>() == kPenTag && length >= kPen16Size) {
            pen = ReadPen16(in);
            length -= kPen16Size;
        }
        in.ReadBytes(length);
    }
    return pen;
}

} // namespace

LOGPEN ReadPen16(IDataInputStream& in) {
    return {in.ReadNumber<WORD>(), {in.ReadNumber<SHORT>(), in.ReadNumber<SHORT>()}, in.ReadNumber<COLORREF>()};
}

void WritePen16(IDataOutputStream& out, const LOGPEN& pen) {
    out.WriteNumber<WORD>(pen.lopnStyle);
    out.WriteNumber<SHORT>(pen.lopnWidth.x);
    out.WriteNumber<SHORT>(pen.lopnWidth.y);
    out.WriteNumber<COLORREF>(pen.lopnColor);
}

LOGBRUSH ReadBrush16(IDataInputStream& in) {
    return {in.ReadNumber<WORD>(), in.ReadNumber<COLORREF>(), in.ReadNumber<SHORT>()};
}

void WriteBrush16(IDataOutputStream& out, const LOGBRUSH& brush) {
    out.WriteNumber<WORD>(brush.lbStyle);
    out.WriteNumber<COLORREF>(brush.lbColor);
    out.WriteNumber<SHORT>(brush.lbHatch);
}

HBRUSH CreateStoredBrush(LOGBRUSH brush) {
    if (brush.lbStyle == BS_PATTERN)
        brush.lbStyle = BS_SOLID;
    return CreateBrushIndirect(&brush);
}

std::size_t EdgedLineSymbol::SerializedSize() const {
    return kPen16Size + (HasEdge() ? kEdgeSize : 0);
}

void EdgedLineSymbol::Write(IDataOutputStream& out) const {
    if (!HasEdge())
        return WritePen16(out, m_pen);
    WritePen16(out, {kStyleWithEdge, m_pen.lopnWidth, m_pen.lopnColor});
    WriteEdge(out, m_edge);
}

void EdgedLineSymbol::Read(IDataInputStream& in) {
    const LOGPEN pen = ReadPen16(in);
    m_pen = pen.lopnStyle == kCompositeLineStyle ? ReduceCompositeLine(in, m_pen) : pen;
    m_edge = {};
    if (pen.lopnStyle == kStyleWithEdge) {
        m_pen.lopnStyle = PS_SOLID;
        m_edge = ReadEdge(in);
    }
}

EdgedAreaSymbol EdgedAreaSymbol::Solid(COLORREF colour, int outlineCode) {
    return EdgedAreaSymbol({.brush = {BS_SOLID, colour, 0}, .outlineCode = outlineCode});
}

EdgedAreaSymbol EdgedAreaSymbol::Hatched(int pattern, COLORREF colour, COLORREF background, int outlineCode) {
    return EdgedAreaSymbol(
        {.background = background, .brush = {BS_PATTERN, colour, pattern}, .outlineCode = outlineCode});
}

std::size_t EdgedAreaSymbol::SerializedSize() const {
    return kAreaFillSize + (HasEdge() ? kEdgeSize : 0);
}

void EdgedAreaSymbol::Write(IDataOutputStream& out) const {
    LOGBRUSH brush = m_fill.brush;
    if (HasEdge())
        brush.lbStyle += kStyleWithEdge;
    out.WriteNumber<BYTE>(m_fill.transparent);
    out.WriteNumber<COLORREF>(m_fill.background);
    WriteBrush16(out, brush);
    out.WriteNumber<LONG>(m_fill.outlineCode);
    out.WriteNumber<DWORD>(m_fill.extra);
    if (HasEdge())
        WriteEdge(out, m_edge);
}

void EdgedAreaSymbol::Read(IDataInputStream& in) {
    m_fill = {in.ReadNumber<BYTE>() != 0, in.ReadNumber<COLORREF>(), ReadBrush16(in), in.ReadNumber<LONG>(),
              in.ReadNumber<DWORD>()};
    m_edge = {};
    if (m_fill.brush.lbStyle >= kStyleWithEdge) {
        m_fill.brush.lbStyle -= kStyleWithEdge;
        m_edge = ReadEdge(in);
    }
}

EdgedFontSymbol::EdgedFontSymbol(std::wstring_view face, int height, COLORREF colour, const SymbolEdge& halo,
                                 int weight, bool italic)
    : m_edge(halo), m_textColour(colour) {
    m_font.lfHeight = height;
    m_font.lfWeight = weight;
    m_font.lfItalic = italic;
    SetFaceName(m_font, face);
}

LOGFONTW EdgedFontSymbol::GetScaledFont(const IJQDeviceGraphLibScale& scale) const {
    LOGFONTW font = m_font;
    font.lfQuality = ANTIALIASED_QUALITY; // Labels are measured and set letter by letter.
    font.lfHeight = scale.ScaleLengthNonZero(font.lfHeight);
    return font;
}

std::size_t EdgedFontSymbol::SerializedSize() const {
    return kFont16Size + (HasEdge() ? kEdgeSize : 0);
}

void EdgedFontSymbol::Write(IDataOutputStream& out) const {
    LOGFONTW font = m_font;
    font.lfStrikeOut = HasEdge() ? font.lfStrikeOut | kStrikeOutWithEdge : font.lfStrikeOut & ~kStrikeOutWithEdge;
    FontTo16(out, font);
    if (HasEdge())
        WriteEdge(out, m_edge);
}

void EdgedFontSymbol::Read(IDataInputStream& in) {
    m_font = FontFrom16(in);
    m_edge = m_font.lfStrikeOut & kStrikeOutWithEdge ? ReadEdge(in) : SymbolEdge{};
    m_font.lfStrikeOut &= ~kStrikeOutWithEdge;
}

} // namespace jqMap
