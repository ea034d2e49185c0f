#pragma once

#include "map/engine/symbols/Symbols.h"
#include "map/engine/symbols/metafile/TMetafile.h"

#include <optional>
#include <string>

namespace jqMap {

enum SymbolKind { kPointSymbol, kLineSymbol, kAreaSymbol, kTextSymbol, kSymbolKindCount };

/// One entry of a graphic library.
class TGraphObject {
public:
    TGraphObject() = default;

    static TGraphObject MakePoint(int code, std::string name, TMetafile marker);
    static TGraphObject MakeLine(int code, std::string name, const EdgedLineSymbol& symbol);
    /// The pattern runs along its x axis from 0 to its pattern length.
    static TGraphObject MakePatternLine(int code, std::string name, TMetafile pattern);
    static TGraphObject MakeArea(int code, std::string name, const EdgedAreaSymbol& symbol);
    /// The tile is repeated in both directions every pattern length.
    static TGraphObject MakePatternArea(int code, std::string name, TMetafile tile, int outlineCode);
    static TGraphObject MakeText(int code, std::string name, const EdgedFontSymbol& symbol);

    int GetCode() const { return m_code; }
    int GetKind() const { return m_kind; }
    const std::string& GetName() const { return m_name; }
    /// The marker of a point or the pattern of a line; may be null.
    const TMetafile* GetFirstPicture() const { return m_firstPicture ? &*m_firstPicture : nullptr; }
    /// The tile of an area; may be null.
    const TMetafile* GetSecondPicture() const { return m_secondPicture ? &*m_secondPicture : nullptr; }
    /// The symbols of other kinds than the object's are all zero.
    const EdgedLineSymbol& GetLineSymbol() const { return m_line; }
    const EdgedAreaSymbol& GetAreaSymbol() const { return m_area; }
    const EdgedFontSymbol& GetFontSymbol() const { return m_font; }

    /// False for a record without a body. Raises jqcmp::JqException for one that is cut short or damaged.
    bool Read(jqcmp::IDataInputStream& in);
    /// Raises jqcmp::JqException when name or body exceed 32767 bytes.
    void Write(jqcmp::IDataOutputStream& out) const;
    std::size_t GetBodySize() const;
    void ReadBody(jqcmp::IDataInputStream& in);
    void WriteBody(jqcmp::IDataOutputStream& out) const;

private:
    TGraphObject(SymbolKind kind, int code, std::string name);

    const Symbol* GetOwnSymbol() const;

    int m_code = 0;
    BYTE m_kind = kPointSymbol;
    BYTE m_variant = 0;
    std::string m_name;
    std::optional<TMetafile> m_firstPicture;
    std::optional<TMetafile> m_secondPicture;
    EdgedLineSymbol m_line;
    EdgedAreaSymbol m_area;
    EdgedFontSymbol m_font;
};

} // namespace jqMap
