#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "plugins/layers/tools/TUITool.h"

#include <cmath>

using namespace VeskCore;

namespace LumoLayer {

TUIPointTool::TUIPointTool(TJQMap& map, std::vector<TMapPointRec>& target, FirstPointEvent onFirstPoint)
    : TUITool(map, target, std::move(onFirstPoint), Cursor::Point) {}

void TUIPointTool::SetIcon(const TIconLook& icon) {
    TPointSettings look{.Raster = TJQRaster(icon.FIcon)};
    look.Raster.HotX = icon.FHotX;
    look.Raster.HotY = icon.FHotY;
    FIcon.Terminate();
    FIcon.Assign(look);
    FIcon.CreateSymbol(FMap.Factory);
}

RECT TUIPointTool::IconRect() const {
    const TJQRaster& raster = FIcon.GetSettings().Raster;
    const SIZE size = raster.GetSize().value_or(SIZE{});
    const POINT place = FMap.MapToDevice(FMapPoints.front());
    const LONG left = place.x - std::lround(size.cx * raster.HotX);
    const LONG top = place.y - std::lround(size.cy * raster.HotY);
    return {left, top, left + size.cx, top + size.cy};
}

bool TUIPointTool::Press(POINT tip) {
    Hover(tip);
    FLast = tip;
    if (!FHovered)
        MoveTo(FMap.DeviceToMap(tip));
    return FHovered;
}

void TUIPointTool::Drag(POINT tip) {
    const TMapPointRec& place = FMapPoints.front();
    MoveTo({place.X + FMap.DeviceToMapMeasure(tip.x - FLast.x), place.Y + FMap.DeviceToMapMeasure(tip.y - FLast.y)});
    FLast = tip;
}

void TUIPointTool::Hover(POINT tip) {
    const RECT icon = FMapPoints.empty() ? RECT{} : IconRect();
    const bool hovered = PtInRect(&icon, tip);
    if (std::exchange(FHovered, hovered) != hovered)
        Redraw();
}

void TUIPointTool::MoveTo(const TMapPointRec& mapPoint) {
    FMapPoints = {mapPoint};
    TellFirstPoint(mapPoint);
    Redraw();
}

void TUIPointTool::Draw(IMapDevice* device, HDC dc) {
    const TMapPointRec& place = FMapPoints.front();
    if (const auto symbol = FIcon.GetSymbol())
        Tell(symbol, &ISymbol::Draw, device, Ask(FMap.Factory, &IVeskObjectFactory::CreateMapPoint, place.X, place.Y),
             Variant(), Variant());

    const RECT icon = IconRect();
    Select(dc, CreatePen(PS_SOLID, 2, FHovered ? RGB(255, 255, 0) : RGB(128, 0, 128)));
    SelectObject(dc, GetStockObject(NULL_BRUSH));
    Rectangle(dc, icon.left, icon.top, icon.right, icon.bottom);
}

} // namespace LumoLayer
