#include "map/engine/device/GraphLib.h"
#include "map/engine/device/HatchPatterns.h"

namespace jqMap {

namespace {

constexpr COLORREF kBlack = RGB(0, 0, 0);

int CasingWidth(const IJQDeviceGraphLibScale& scale, const EdgedLineSymbol& symbol) {
    const int width = symbol.GetPen().lopnWidth.x;
    const SymbolEdge& edge = symbol.GetEdge();
    const int inner = scale.ScaleLengthAtLeastOne(width);
    const int casing = edge.followsScale ? scale.ScaleLengthAtLeastOne(width + 2 * edge.width)
                                         : inner + scale.ScaleLengthAtLeastOne(2 * edge.width, &kFixedSymbolScale);
    // The casing shows on both sides, and equally.
    return casing == inner ? casing + 2 : casing + ((casing - inner) & 1);
}

bool IsPatternLine(const TGraphObject& object) {
    return object.GetLineSymbol().GetPen().lopnStyle == EdgedLineSymbol::kPictureStyle;
}

} // namespace

void GraphLib::Selection::SetPen(HPEN made) {
    SelectObject(dc, made ? made : GetStockObject(NULL_PEN));
    pen.reset(made);
    replacedPen = true;
}

void GraphLib::Selection::SetBrush(HBRUSH made) {
    SelectObject(dc, made ? made : GetStockObject(NULL_BRUSH));
    brush.reset(made);
    replacedBrush = true;
    areaPicture = nullptr;
}

HPEN GraphLib::MakePen(IJQDevice& device, const EdgedLineSymbol& symbol, int lineMode, bool highlight) const {
    const bool casing = lineMode == kCasingPass && symbol.HasEdge() && !highlight;
    const IJQDeviceGraphLibScale& scale = *device.GetGraphLibScale();
    if (casing)
        return CreatePen(PS_SOLID, m_symbolsEnabled ? CasingWidth(scale, symbol) : 1, symbol.GetEdge().colour);
    const LOGPEN& pen = symbol.GetPen();
    return CreatePen(pen.lopnStyle, m_symbolsEnabled ? scale.ScaleLengthAtLeastOne(pen.lopnWidth.x) : 1,
                     highlight ? m_highlightColour : pen.lopnColor);
}

void GraphLib::ReleaseObjects(IJQDevice& device) {
    const HDC dc = DeviceContextOf(device);
    if (dc && dc == m_selection.dc) {
        if (m_selection.replacedPen)
            SelectObject(dc, GetStockObject(BLACK_PEN));
        if (m_selection.replacedBrush)
            SelectObject(dc, GetStockObject(WHITE_BRUSH));
        if (m_selection.font)
            SelectObject(dc, GetStockObject(SYSTEM_FONT));
    }
    m_selection = {};
}

bool GraphLib::Provide(IJQDevice& device, int kind, int code, bool highlight, int lineMode) {
    const HDC dc = DeviceContextOf(device);
    if (!dc)
        return false;
    if (m_selection.request !=
        Request{dc, kind, code, highlight, lineMode, *device.GetGraphLibScale()->GetSymbolScale()})
        SelectSymbol(device, kind, code, highlight, lineMode);
    return true;
}

void GraphLib::SelectSymbol(IJQDevice& device, int kind, int code, bool highlight, int lineMode) {
    ReleaseObjects(device);
    const TGraphObject& object = Find(kind, code);
    m_selection.dc = DeviceContextOf(device);
    if (!m_selection.dc)
        return;
    switch (kind) {
    case kPointSymbol: SelectPicture(m_symbolsEnabled ? object.GetFirstPicture() : nullptr, highlight); break;
    case kLineSymbol: SelectLine(device, object, highlight, lineMode); break;
    case kAreaSymbol: SelectArea(device, object, highlight, lineMode); break;
    case kTextSymbol: SelectText(device, object, highlight); break;
    }
    m_selection.request = {m_selection.dc, kind,     code,
                           highlight,      lineMode, *device.GetGraphLibScale()->GetSymbolScale()};
}

void GraphLib::SelectPicture(const TMetafile* picture, bool highlight) {
    m_selection.linePicture = picture;
    m_selection.highlightsPicture = highlight;
    if (highlight)
        SetBkColor(m_selection.dc, m_highlightColour);
}

void GraphLib::SelectHairline(bool highlight) {
    m_selection.SetPen(CreatePen(PS_SOLID, 1, highlight ? m_highlightColour : kBlack));
}

void GraphLib::SelectLine(IJQDevice& device, const TGraphObject& object, bool highlight, int lineMode) {
    if (!IsPatternLine(object))
        m_selection.SetPen(MakePen(device, object.GetLineSymbol(), lineMode, highlight));
    else if (m_symbolsEnabled)
        SelectPicture(object.GetFirstPicture(), highlight);
    else
        SelectHairline(highlight);
}

void GraphLib::SelectArea(IJQDevice& device, const TGraphObject& object, bool highlight, int lineMode) {
    const EdgedAreaSymbol& symbol = object.GetAreaSymbol();
    AreaFill fill = symbol.GetFill();
    const bool outlineHighlighted = highlight && (m_highlightOutlineOnly || fill.brush.lbStyle == BS_NULL);
    if (highlight)
        fill.brush = {UINT(outlineHighlighted ? BS_NULL : BS_SOLID), m_highlightColour, 0};
    SelectFill(object, fill);

    m_selection.SetPen(nullptr);
    bool filled = true;
    if (fill.outlineCode != 0)
        filled = SelectOutline(device, fill.outlineCode, highlight, outlineHighlighted, lineMode);
    else if (symbol.HasEdge())
        filled = SelectEdge(device, symbol.GetEdge(), fill, highlight, outlineHighlighted, lineMode);
    else
        SelectHairline(outlineHighlighted);
    if (!filled)
        m_selection.SetBrush(nullptr);
}

void GraphLib::SelectFill(const TGraphObject& object, const AreaFill& fill) {
    if (fill.brush.lbStyle == BS_NULL)
        return;
    const HDC dc = m_selection.dc;
    SetBkColor(dc, fill.background);
    SetBkMode(dc, fill.transparent ? TRANSPARENT : OPAQUE);
    SetPolyFillMode(dc, WINDING);

    const TMetafile* tile = object.GetSecondPicture();
    if (fill.brush.lbStyle != BS_PATTERN) {
        m_selection.SetBrush(CreateStoredBrush(fill.brush));
    } else if (!m_symbolsEnabled) {
        m_selection.SetBrush(CreateStoredBrush(tile ? tile->GetSubstituteBrush() : fill.brush));
    } else if (fill.brush.lbHatch >= 1 && fill.brush.lbHatch <= kHatchPatternCount) {
        SetTextColor(dc, fill.brush.lbColor);
        m_selection.SetBrush(CreateHatchPatternBrush(static_cast<int>(fill.brush.lbHatch)));
    } else {
        m_selection.areaPicture = tile;
    }
}

bool GraphLib::SelectOutline(IJQDevice& device, int code, bool highlight, bool inHighlightColour, int lineMode) {
    const TGraphObject& line = Find(kLineSymbol, code);
    const bool cased = line.GetLineSymbol().HasEdge();
    if (!cased && lineMode == kInnerPass)
        return false;

    const TMetafile* picture = line.GetSecondPicture() ? line.GetSecondPicture() : line.GetFirstPicture();
    if (IsPatternLine(line) && !m_symbolsEnabled && !inHighlightColour && picture)
        m_selection.SetPen(CreatePenIndirect(&picture->GetSubstitutePen()));
    else
        SelectLine(device, line, inHighlightColour, highlight ? kInnerPass : lineMode);
    return !(cased && highlight && lineMode == kCasingPass);
}

bool GraphLib::SelectEdge(IJQDevice& device, const SymbolEdge& edge, const AreaFill& fill, bool highlight,
                          bool inHighlightColour, int lineMode) {
    if (highlight) {
        if (inHighlightColour && lineMode == kCasingPass)
            SelectHairline(true);
        return true;
    }
    if (lineMode != kCasingPass) {
        const COLORREF colour = fill.brush.lbStyle == BS_SOLID ? fill.brush.lbColor : fill.background;
        m_selection.SetPen(CreatePen(PS_SOLID, 0, colour));
        return true;
    }
    // The fill of the second pass covers the inner half.
    const int width = device.GetGraphLibScale()->ScaleLengthAtLeastOne(edge.width, edge.GetScale());
    m_selection.SetPen(CreatePen(PS_SOLID, 2 * width + 1, edge.colour));
    return false;
}

void GraphLib::SelectText(IJQDevice& device, const TGraphObject& object, bool highlight) {
    const EdgedFontSymbol& symbol = object.GetFontSymbol();
    const LOGFONTW font = symbol.GetScaledFont(*device.GetGraphLibScale());
    m_selection.font.reset(CreateFontIndirectW(&font));
    SelectObject(m_selection.dc, m_selection.font.get());
    SetTextColor(m_selection.dc, highlight ? m_highlightColour : symbol.GetTextColor());
}

} // namespace jqMap
