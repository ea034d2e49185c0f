#include "map/engine/device/GraphLib.h"

#include "map/engine/data/JqException.h"
#include "map/engine/data/stream/JQMemoryStream.h"

// The library's content. Selecting symbols is in GraphLibSelection.cpp, drawing in GraphLibDrawing.cpp.
namespace jqMap {

namespace {

// The unused bytes of a block's header.
constexpr std::uint32_t kBeforeTitle = 8;
constexpr std::uint32_t kAfterTitle = 8;
constexpr std::uint32_t kAfterCount = 4;

constexpr int kDefaultFontHeight = 40;

void WriteZeros(jqcmp::IDataOutputStream& out, std::size_t count) {
    out.WriteBytes(std::vector<std::uint8_t>(count));
}

} // namespace

GraphLib::GraphLib()
    : m_defaults{TGraphObject::MakePoint(kDefaultCode, "", TMetafile()),
                 TGraphObject::MakeLine(kDefaultCode, "", {PS_SOLID, 1, 0}),
                 TGraphObject::MakeArea(kDefaultCode, "",
                                        EdgedAreaSymbol({.outlineCode = kDefaultCode, .extra = kDefaultCode})),
                 TGraphObject::MakeText(kDefaultCode, "", {L"Arial Cyr", kDefaultFontHeight, 0})} {}

void GraphLib::Load(jqcmp::IDataInputStream& stream) {
    Load(stream.ReadToEnd());
}

void GraphLib::Load(std::vector<std::uint8_t> bytes) {
    Clear();
    jqcmp::JQMemoryInputStream stream(std::move(bytes));
    try {
        for (int kind = 0; kind < kSymbolKindCount && stream.BytesLeft() > 0; ++kind)
            LoadBlock(stream, kind);
    } catch (...) {
        Clear();
        throw;
    }
}

void GraphLib::LoadBlock(jqcmp::IDataInputStream& stream, int kind) {
    stream.ReadBytes(kBeforeTitle);
    stream.ReadBytes(stream.ReadNumber<WORD>() + kAfterTitle);
    const int count = stream.ReadNumber<SHORT>();
    stream.ReadBytes(kAfterCount);
    for (int index = 0; index < count; ++index) {
        TGraphObject object;
        object.Read(stream);
        m_objects[kind].try_emplace(object.GetCode(), std::move(object));
    }
}

std::vector<std::uint8_t> GraphLib::Save() const {
    jqcmp::JQMemoryOutputStream out;
    for (const auto& objects : m_objects) {
        if (objects.size() > INT16_MAX)
            throw jqcmp::JqException(L"Too many objects in graphic library");
        WriteZeros(out, kBeforeTitle + sizeof(WORD) + kAfterTitle);
        out.WriteNumber<SHORT>(objects.size());
        WriteZeros(out, kAfterCount);
        for (const auto& [code, object] : objects)
            object.Write(out);
    }
    return out.GetBytes();
}

void GraphLib::Add(TGraphObject object) {
    m_selection.request.reset();
    m_objects.at(object.GetKind()).try_emplace(object.GetCode(), std::move(object));
}

void GraphLib::Clear() {
    m_selection.request.reset();
    m_pathWriters.clear();
    for (auto& objects : m_objects)
        objects.clear();
}

const TGraphObject& GraphLib::Find(int kind, int code) const {
    const auto& objects = m_objects.at(kind);
    const auto found = code >= 0 ? objects.find(code) : objects.end();
    return found != objects.end() ? found->second : m_defaults[kind];
}

bool GraphLib::HasCasing(int kind, int code) const {
    if (kind == kLineSymbol)
        return Find(kind, code).GetLineSymbol().HasEdge();
    if (kind != kAreaSymbol)
        return false;
    const EdgedAreaSymbol& area = Find(kind, code).GetAreaSymbol();
    const int outline = area.GetFill().outlineCode;
    return outline != 0 ? HasCasing(kLineSymbol, outline) : area.HasEdge();
}

bool GraphLib::GetSymbolExtent(int kind, int code, RECT& extent) const {
    extent = {};
    if (kind < 0 || kind >= kSymbolKindCount || (kind == kPointSymbol && !m_symbolsEnabled))
        return true;
    const TGraphObject& object = Find(kind, code);
    if (kind == kTextSymbol) {
        extent.right = extent.bottom = std::abs(3 * object.GetFontSymbol().GetLogFont().lfHeight);
        return true;
    }
    if (!object.GetFirstPicture())
        return false;
    if (kind == kLineSymbol)
        return GetLineExtent(object, extent);
    if (kind == kAreaSymbol)
        return GetLineExtent(Find(kLineSymbol, object.GetAreaSymbol().GetFill().outlineCode), extent);
    extent = object.GetFirstPicture()->GetBounds();
    return true;
}

bool GraphLib::GetLineExtent(const TGraphObject& line, RECT& extent) const {
    const EdgedLineSymbol& symbol = line.GetLineSymbol();
    if (!m_symbolsEnabled || symbol.GetPen().lopnStyle != EdgedLineSymbol::kPictureStyle) {
        const int half = (symbol.GetPen().lopnWidth.x + 1) / 2 + (symbol.HasEdge() ? symbol.GetEdge().width : 0);
        extent = m_symbolsEnabled ? RECT{-1, -half, 1, half} : RECT{-1, -1, 1, 1};
        return true;
    }
    const TMetafile* pattern = line.GetFirstPicture();
    if (!pattern)
        return false;
    extent = pattern->GetBounds();
    extent.left = 0;
    extent.right = pattern->GetPatternLength();
    return true;
}

void GraphLib::SetColours(COLORREF highlight, COLORREF xorColour, bool highlightOutlineOnly) {
    m_selection.request.reset();
    m_highlightColour = highlight;
    m_xorColour = xorColour;
    m_highlightOutlineOnly = highlightOutlineOnly;
}

void GraphLib::GetColours(COLORREF& highlight, COLORREF& xorColour, bool& highlightOutlineOnly) const {
    highlight = m_highlightColour;
    xorColour = m_xorColour;
    highlightOutlineOnly = m_highlightOutlineOnly;
}

int GraphLib::SetSymbolsEnabled(int enabled) {
    m_selection.request.reset();
    return std::exchange(m_symbolsEnabled, enabled);
}

} // namespace jqMap
