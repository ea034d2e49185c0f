#pragma once

#include "map/engine/device/IJQDevice.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/Text.h"

#include <string_view>

// Sizes in symbols are tenths of a millimetre. Reading beyond the bytes at hand raises jqcmp::JqException.

namespace jqMap {

namespace jqcmp {
class IDataInputStream;
class IDataOutputStream;
} // namespace jqcmp

/// The casing of a line, the outline of an area or the halo of a text.
struct SymbolEdge {
    int width = 0; ///< 0 for none; stored in one byte
    COLORREF colour = 0;
    bool followsScale = false;

    /// The scale with which to convert the width.
    const SymbolScale* GetScale() const { return followsScale ? nullptr : &kFixedSymbolScale; }
    bool operator==(const SymbolEdge&) const = default;
};

class Symbol {
public:
    virtual std::size_t SerializedSize() const = 0;
    virtual void Write(jqcmp::IDataOutputStream& out) const = 0;
    virtual void Read(jqcmp::IDataInputStream& in) = 0;

protected:
    ~Symbol() = default;
};

class EdgedLineSymbol final : public Symbol {
public:
    /// The pen style of a line that is drawn with its library object's picture.
    static constexpr UINT kPictureStyle = PS_INSIDEFRAME;

    EdgedLineSymbol() = default;
    EdgedLineSymbol(UINT style, int width, COLORREF colour, const SymbolEdge& casing = {})
        : m_pen{style, {width, 0}, colour}, m_edge(casing) {}

    const LOGPEN& GetPen() const { return m_pen; }
    const SymbolEdge& GetEdge() const { return m_edge; }
    /// Only a solid line has one.
    bool HasEdge() const { return m_pen.lopnStyle == PS_SOLID && m_edge.width > 0; }

    std::size_t SerializedSize() const override;
    void Write(jqcmp::IDataOutputStream& out) const override;
    /// Of a composite line only the last pen is kept.
    void Read(jqcmp::IDataInputStream& in) override;

private:
    LOGPEN m_pen{};
    SymbolEdge m_edge;
};

struct AreaFill {
    bool transparent = false; ///< whether the gaps of a hatch show what lies below
    COLORREF background = 0;
    /// With BS_PATTERN a hatch from 1 to 45 names a built-in pattern, any other the library object's picture.
    LOGBRUSH brush{};
    int outlineCode = 0; ///< a line symbol; with 0 the outline is the symbol's edge, or else thin and black
    std::uint32_t extra = 0;
};

class EdgedAreaSymbol final : public Symbol {
public:
    EdgedAreaSymbol() = default;
    explicit EdgedAreaSymbol(const AreaFill& fill, const SymbolEdge& outline = {}) : m_fill(fill), m_edge(outline) {}

    static EdgedAreaSymbol Solid(COLORREF colour, int outlineCode);
    /// With one of the 45 built-in patterns.
    static EdgedAreaSymbol Hatched(int pattern, COLORREF colour, COLORREF background, int outlineCode);

    const AreaFill& GetFill() const { return m_fill; }
    void SetFill(const AreaFill& fill) { m_fill = fill; }
    const SymbolEdge& GetEdge() const { return m_edge; }
    bool HasEdge() const { return m_edge.width > 0; }

    std::size_t SerializedSize() const override;
    void Write(jqcmp::IDataOutputStream& out) const override;
    void Read(jqcmp::IDataInputStream& in) override;

private:
    AreaFill m_fill;
    SymbolEdge m_edge;
};

class EdgedFontSymbol final : public Symbol {
public:
    EdgedFontSymbol() = default;
    EdgedFontSymbol(std::wstring_view face, int height, COLORREF colour, const SymbolEdge& halo = {},
                    int weight = FW_DONTCARE, bool italic = false);

    const LOGFONTW& GetLogFont() const { return m_font; }
    /// With its height in pixels.
    LOGFONTW GetScaledFont(const IJQDeviceGraphLibScale& scale) const;
    void SetLogFont(const LOGFONTW& font) { m_font = font; }
    const SymbolEdge& GetEdge() const { return m_edge; }
    void SetEdge(const SymbolEdge& edge) { m_edge = edge; }
    bool HasEdge() const { return m_edge.width > 0; }
    /// Not among the symbol's bytes: the library object stores it.
    COLORREF GetTextColor() const { return m_textColour; }
    void SetTextColor(COLORREF colour) { m_textColour = colour; }

    std::size_t SerializedSize() const override;
    void Write(jqcmp::IDataOutputStream& out) const override;
    void Read(jqcmp::IDataInputStream& in) override;

private:
    LOGFONTW m_font{};
    SymbolEdge m_edge;
    COLORREF m_textColour = 0;
};

// The 16-bit forms of pens and brushes, which pictures use too.
constexpr std::size_t kPen16Size = 10;
constexpr std::size_t kBrush16Size = 8;
LOGPEN ReadPen16(jqcmp::IDataInputStream& in);
void WritePen16(jqcmp::IDataOutputStream& out, const LOGPEN& pen);
LOGBRUSH ReadBrush16(jqcmp::IDataInputStream& in);
void WriteBrush16(jqcmp::IDataOutputStream& out, const LOGBRUSH& brush);

/// The caller deletes it. A stored brush cannot name a bitmap, so a pattern comes out solid.
HBRUSH CreateStoredBrush(LOGBRUSH brush);

} // namespace jqMap
