#include "tools/samplecity/map/MapSymbols.h"

#include "map/engine/data/MapText.h"
#include "map/engine/device/BitmapFile.h"
#include "map/engine/device/GraphLib.h"
#include "map/engine/symbols/metafile/TMetaEllipse.h"
#include "map/engine/symbols/metafile/TMetaSelectObject.h"
#include "map/engine/symbols/metafile/TMetaStretchBlt.h"

namespace SampleCity {
namespace {

using namespace jqMap;

constexpr Colour kWhite = 0xFFFFFF;
constexpr int kCasingWidth = 3;
constexpr int kHaloWidth = 4;
constexpr int kDiagonalHatch = 22;

COLORREF Rgb(Colour colour) {
    return RGB(colour >> 16, colour >> 8, colour);
}

/// The least size that comes out as so many pixels.
int Tenths(double pixels) {
    constexpr double kTenthsPerPixel = 254.0 / 96;
    return static_cast<int>(std::ceil(pixels * kTenthsPerPixel));
}

RECT Square(int reach) {
    return {-reach, -reach, reach, reach};
}

TMetaSelectObject Paint(Colour colour, int penWidth = 1) {
    return {LOGPEN{PS_SOLID, {penWidth, 0}, Rgb(colour)}, LOGBRUSH{BS_SOLID, Rgb(colour), 0}};
}

/// A disc with a white rim.
TMetafile Badge(double radius, Colour colour) {
    TMetafile badge;
    badge.Add(Paint(kWhite)).Add(TMetaEllipse(Square(Tenths(radius + 1))));
    badge.Add(Paint(colour)).Add(TMetaEllipse(Square(Tenths(radius))));
    return badge;
}

TMetafile StopSign(Colour colour) {
    TMetafile sign = Badge(5, colour);
    sign.Add(Paint(kWhite)).Add(TMetaEllipse(Square(Tenths(2))));
    return sign;
}

TMetafile StarSign(Colour colour) {
    TMetafile sign = Badge(6, colour);
    sign.Add(Paint(kWhite))
        .Add(TMetaPolygon({{0, 11}, {3, 3}, {11, 0}, {3, -3}, {0, -11}, {-3, -3}, {-11, 0}, {-3, 3}}));
    return sign;
}

/// The point is given by its distances from the box's axis and its top.
bool IsInBox(double across, double down, double halfWidth, double height, double corner) {
    const double beyond = std::max(across - halfWidth + corner, 0.0);
    const double outside = std::max(std::abs(down - height / 2) - height / 2 + corner, 0.0);
    return std::hypot(beyond, outside) <= corner;
}

/// A train's front on a badge, with pixels enough for fine screens.
TMetafile TrainSign(Colour colour) {
    constexpr int kSide = 16, kFineness = 4;
    // In an image pure white is transparent.
    constexpr Colour kOpaqueWhite = 0xFEFEFE;
    const auto colourAt = [colour](double x, double y) {
        const double across = std::abs(x - kSide / 2);
        if (!IsInBox(across, y, kSide / 2, kSide, 2.5))
            return kWhite;
        const bool body = IsInBox(across, y - 2, 4, 10, 1.5);
        const bool window = IsInBox(across, y - 4, 3, 3, 0.5);
        const bool lamp = std::hypot(across - 2.5, y - 9.5) < 0.7;
        const bool rail = y >= 12 && y < 14 && std::abs(across - y + 10) < 0.6;
        return (body && !window && !lamp) || rail ? kOpaqueWhite : colour;
    };
    std::vector<COLORREF> colours;
    for (int row = 0; row < kSide * kFineness; ++row)
        for (int column = 0; column < kSide * kFineness; ++column)
            colours.push_back(Rgb(colourAt((column + 0.5) / kFineness, (row + 0.5) / kFineness)));
    const int reach = Tenths(kSide / 2);
    TMetafile sign;
    sign.Add(
        TMetaStretchBlt({-reach, reach, reach, -reach}, MakeBitmapFile(kSide * kFineness, kSide * kFineness, colours)));
    return sign;
}

TMetafile SignOf(const PointLook& look) {
    switch (look.sign) {
    case Sign::Stop: return StopSign(look.colour);
    case Sign::Train: return TrainSign(look.colour);
    default: return StarSign(look.colour);
    }
}

TMetafile SleeperPattern(const LineLook& look) {
    constexpr int kPeriod = 64;
    TMetafile pattern(kPeriod);
    pattern.Add(Paint(look.colour, look.width)).Add(TMetaPolyline({{0, 0}, {kPeriod * 2 / 5, 0}}));
    return pattern;
}

/// Two firs, so that the rows are staggered.
TMetafile TreeTile(Colour colour) {
    constexpr int kPeriod = 150;
    TMetafile tile(kPeriod);
    tile.Add(Paint(colour));
    for (const int shift : {0, kPeriod / 2}) {
        TMetaPolygon fir({{-8, 0}, {8, 0}, {0, 20}});
        fir.Offset(shift + 10, shift);
        tile.Add(fir);
    }
    return tile;
}

TGraphObject LineSymbol(int code, const std::string& name, const LineLook& look) {
    if (look.stroke == Stroke::Sleepers)
        return TGraphObject::MakePatternLine(code, name, SleeperPattern(look));
    const SymbolEdge casing = look.casing ? SymbolEdge{kCasingWidth, Rgb(*look.casing)} : SymbolEdge{};
    const UINT style = look.stroke == Stroke::Dashed ? PS_DOT : PS_SOLID;
    return TGraphObject::MakeLine(code, name, {style, look.width, Rgb(look.colour), casing});
}

/// Its outline is the line symbol with the same code.
TGraphObject AreaSymbol(int code, const std::string& name, const AreaLook& look) {
    switch (look.fill) {
    case Fill::Trees: return TGraphObject::MakePatternArea(code, name, TreeTile(look.colour), code);
    case Fill::Hollow:
        return TGraphObject::MakeArea(code, name, EdgedAreaSymbol({.brush = {BS_NULL, 0, 0}, .outlineCode = code}));
    case Fill::Hatched: // the pattern's lines are in the background colour
        return TGraphObject::MakeArea(code, name,
                                      EdgedAreaSymbol::Hatched(kDiagonalHatch, Rgb(look.colour), Rgb(look.ink), code));
    default: return TGraphObject::MakeArea(code, name, EdgedAreaSymbol::Solid(Rgb(look.colour), code));
    }
}

TGraphObject OutlineSymbol(int code, const std::string& name, const AreaLook& look) {
    return look.outline ? LineSymbol(code, name, *look.outline) : TGraphObject::MakeLine(code, name, {PS_NULL, 0, 0});
}

TGraphObject TextSymbol(int code, const std::string& name, const LabelLook& look) {
    const SymbolEdge halo = look.halo ? SymbolEdge{kHaloWidth, Rgb(*look.halo)} : SymbolEdge{};
    return TGraphObject::MakeText(code, name,
                                  {L"Arial", -Tenths(look.size), Rgb(look.colour), halo,
                                   look.face == Face::Bold ? FW_BOLD : FW_NORMAL, look.face == Face::Italic});
}

void AddSymbols(GraphLib& library, const LayerStyle& style) {
    const int code = style.layer.id;
    const std::string name = ToMapText(style.name);
    if (style.point)
        library.Add(TGraphObject::MakePoint(code, name, SignOf(*style.point)));
    if (style.line)
        library.Add(LineSymbol(code, name, *style.line));
    if (style.area) {
        library.Add(AreaSymbol(code, name, *style.area));
        library.Add(OutlineSymbol(code, name, *style.area));
    }
    if (style.label)
        library.Add(TextSymbol(code, name, *style.label));
    for (const LayerStyle& nested : style.nested)
        AddSymbols(library, nested);
}

} // namespace

std::vector<std::uint8_t> MakeGraphicLibrary(const std::vector<LayerStyle>& layers) {
    GraphLib library;
    for (const LayerStyle& layer : layers)
        AddSymbols(library, layer);
    return library.Save();
}

} // namespace SampleCity
