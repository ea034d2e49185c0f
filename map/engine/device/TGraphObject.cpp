#include "map/engine/device/TGraphObject.h"

#include "map/engine/data/JqException.h"
#include "map/engine/data/stream/JQMemoryStream.h"

namespace jqMap {

namespace {

constexpr BYTE kHasFirstPicture = 1;
constexpr BYTE kHasSecondPicture = 2;
constexpr BYTE kHasTextOutline = 4;

constexpr std::size_t kBodyHeaderSize = 3;

std::vector<std::uint8_t> ReadCountedBytes(jqcmp::IDataInputStream& in) {
    const int length = in.ReadNumber<SHORT>();
    if (length < 0)
        throw jqcmp::JqException(L"Invalid length in graphic library");
    return in.ReadBytes(length);
}

void WriteLength(jqcmp::IDataOutputStream& out, std::size_t length) {
    if (length > INT16_MAX)
        throw jqcmp::JqException(L"Graphic library object is too large");
    out.WriteNumber<SHORT>(length);
}

} // namespace

TGraphObject::TGraphObject(SymbolKind kind, int code, std::string name)
    : m_code(code), m_kind(kind), m_name(std::move(name)) {}

TGraphObject TGraphObject::MakePoint(int code, std::string name, TMetafile marker) {
    TGraphObject object(kPointSymbol, code, std::move(name));
    object.m_firstPicture = std::move(marker);
    return object;
}

TGraphObject TGraphObject::MakeLine(int code, std::string name, const EdgedLineSymbol& symbol) {
    TGraphObject object(kLineSymbol, code, std::move(name));
    object.m_line = symbol;
    return object;
}

TGraphObject TGraphObject::MakePatternLine(int code, std::string name, TMetafile pattern) {
    TGraphObject object = MakeLine(code, std::move(name), {EdgedLineSymbol::kPictureStyle, 1, 0});
    object.m_firstPicture = std::move(pattern);
    return object;
}

TGraphObject TGraphObject::MakeArea(int code, std::string name, const EdgedAreaSymbol& symbol) {
    TGraphObject object(kAreaSymbol, code, std::move(name));
    object.m_area = symbol;
    return object;
}

TGraphObject TGraphObject::MakePatternArea(int code, std::string name, TMetafile tile, int outlineCode) {
    const AreaFill fill{.transparent = true, .brush = {BS_PATTERN, 0, 0}, .outlineCode = outlineCode};
    TGraphObject object = MakeArea(code, std::move(name), EdgedAreaSymbol(fill));
    object.m_secondPicture = std::move(tile);
    return object;
}

TGraphObject TGraphObject::MakeText(int code, std::string name, const EdgedFontSymbol& symbol) {
    TGraphObject object(kTextSymbol, code, std::move(name));
    object.m_font = symbol;
    return object;
}

const Symbol* TGraphObject::GetOwnSymbol() const {
    switch (m_kind) {
    case kLineSymbol: return &m_line;
    case kAreaSymbol: return &m_area;
    case kTextSymbol: return &m_font;
    default: return nullptr;
    }
}

bool TGraphObject::Read(jqcmp::IDataInputStream& in) {
    *this = {};
    m_code = in.ReadNumber<LONG>();
    in.ReadNumber<LONG>();
    const auto name = ReadCountedBytes(in);
    m_name.assign(name.begin(), name.end());
    jqcmp::JQMemoryInputStream body(ReadCountedBytes(in));
    if (body.GetSize() == 0)
        return false;
    ReadBody(body);
    return true;
}

void TGraphObject::Write(jqcmp::IDataOutputStream& out) const {
    out.WriteNumber<LONG>(m_code);
    out.WriteNumber<LONG>(0);
    WriteLength(out, m_name.size());
    out.Write(m_name.data(), m_name.size());
    WriteLength(out, GetBodySize());
    WriteBody(out);
}

std::size_t TGraphObject::GetBodySize() const {
    const Symbol* symbol = GetOwnSymbol();
    return kBodyHeaderSize + (m_firstPicture ? m_firstPicture->SerializedSize() : 0) +
           (m_secondPicture ? m_secondPicture->SerializedSize() : 0) + (symbol ? symbol->SerializedSize() : 0) +
           sizeof(COLORREF);
}

void TGraphObject::ReadBody(jqcmp::IDataInputStream& in) {
    m_kind = in.ReadNumber<BYTE>();
    m_variant = in.ReadNumber<BYTE>();
    const auto flags = in.ReadNumber<BYTE>();
    if (flags & kHasFirstPicture)
        m_firstPicture.emplace().Read(in);
    if (flags & kHasSecondPicture)
        m_secondPicture.emplace().Read(in);
    if (const Symbol* symbol = GetOwnSymbol())
        const_cast<Symbol*>(symbol)->Read(in);

    const auto textColour = in.ReadNumber<COLORREF>();
    if (m_kind != kTextSymbol)
        return;
    m_font.SetTextColor(textColour);
    if (flags & kHasTextOutline)
        m_font.SetEdge({(in.ReadNumber<SHORT>() + 1) / 2, in.ReadNumber<COLORREF>(), true});
}

void TGraphObject::WriteBody(jqcmp::IDataOutputStream& out) const {
    out.WriteNumber(m_kind);
    out.WriteNumber(m_variant);
    out.WriteNumber<BYTE>((m_firstPicture ? kHasFirstPicture : 0) | (m_secondPicture ? kHasSecondPicture : 0));
    if (m_firstPicture)
        m_firstPicture->Write(out);
    if (m_secondPicture)
        m_secondPicture->Write(out);
    if (const Symbol* symbol = GetOwnSymbol())
        symbol->Write(out);
    out.WriteNumber(m_font.GetTextColor());
}

} // namespace jqMap
