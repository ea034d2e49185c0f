#include "plugins/layers/tools/TUITool.h"

#include "platform/drawing/Drawing.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageCodes.h"
#include "plugins/layers/forms/Resources.h"

#include <map>

using namespace VeskCore;

namespace LumoLayer {

static std::wstring NextTag() {
    static int made = 0;
    return L"1001LumoLayersTool" + std::to_wstring(made++);
}

/// The tip of the cursors lies above and to the left of their hot spots.
static POINT TipOf(LONG x, LONG y) {
    constexpr LONG kHotSpotToTip = 14;
    return {x - kHotSpotToTip, y - kHotSpotToTip};
}

/// Loaded once, for the life of the program.
static HCURSOR LoadToolCursor(int number) {
    static std::map<int, HCURSOR> cursors;
    const auto [cursor, isNew] = cursors.try_emplace(number);
    if (isNew)
        cursor->second = LoadCursorW(Module(), number);
    return cursor->second;
}

TUITool::TUITool(TJQMap& map, std::vector<TMapPointRec>& target, Events events, Cursor cursor)
    : FMap(map), FToolCursor(cursor), FTarget(target), FCallback(std::move(events)), FCurrentCursor(cursor) {
    for (const TMapPointRec& point : target)
        FMapPoints.push_back(FMap.GeoToLocal(point));
    Connect();
    FTool->Register(FMap.Map);
    FTool->Activate();
}

TUITool::~TUITool() {
    // It is not the user who takes another tool now.
    FTool->ClearEvents();
    ReleaseImplementor(FTool);
}

void TUITool::Connect() {
    FTool->Tag = NextTag();
    FTool->OnActivate = [this](TJQMapTool&, bool activate, bool&) {
        if (activate)
            ShowCursor(FCurrentCursor);
        else if (const auto tell = FCallback.onDeactivated)
            tell();
    };
    FTool->OnGetCursor = [this](TJQMapTool&, HCURSOR& cursor) { cursor = LoadToolCursor(int(FCurrentCursor)); };
    FTool->OnDraw = [this](TJQMapTool&, IMapDevice* device) {
        if (!FMapPoints.empty())
            Draw(device, Ask(device, &IMapDevice::get_SafeDC));
    };
    FTool->OnKeyDown = [this](TJQMapTool&, LONG key, LONG, bool& handled) {
        handled = key == VK_ESCAPE;
        if (handled)
            Escape();
    };
    FTool->OnMouseDown = [this](TJQMapTool&, MouseButton button, LONG, LONG x, LONG y, bool& handled) {
        handled = button == MouseButtonLeft;
        if (!handled)
            return;
        ShowCursor(FCurrentCursor);
        FDragging = Press(TipOf(x, y));
    };
    FTool->OnMouseUp = [this](TJQMapTool&, MouseButton, LONG, LONG, LONG, bool& handled) {
        handled = std::exchange(FDragging, false);
    };
    FTool->OnMouseMove = [this](TJQMapTool&, LONG keys, LONG x, LONG y, bool& handled) {
        handled = true;
        // The button may have been released outside the window.
        FDragging = FDragging && (keys & MK_LBUTTON);
        if (FDragging)
            Drag(TipOf(x, y));
        else
            Hover(TipOf(x, y));
    };
}

void TUITool::WriteBack() const {
    FTarget.clear();
    for (const TMapPointRec& point : FMapPoints)
        FTarget.push_back(FMap.LocalToGeo(point));
}

void TUITool::ShowCursor(Cursor cursor) {
    FCurrentCursor = cursor;
    SetCursor(LoadToolCursor(int(cursor)));
}

void TUITool::Select(HDC dc, HGDIOBJ made) {
    SelectObject(dc, made);
    DeleteObject(made);
}

void TUITool::TellFirstPoint(const TMapPointRec& mapPoint) const {
    if (FCallback.onFirstPoint)
        FCallback.onFirstPoint(FMap.LocalToGeo(mapPoint));
}

} // namespace LumoLayer
