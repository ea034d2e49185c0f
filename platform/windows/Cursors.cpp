#include "platform/windows/Cursors.h"

#include "platform/drawing/Internal.h"
#include "platform/programs/Resources.h"
#include "platform/windows/display/CursorFile.h"
#include "platform/windows/tree/Window.h"

using namespace Platform;

namespace {

/// Its address is its handle.
struct SystemCursor {
    int id;
    const char* name;

    HCURSOR Handle() const { return reinterpret_cast<HCURSOR>(const_cast<SystemCursor*>(this)); }
};

constexpr SystemCursor kSystemCursors[] = {
    {IDC_ARROW, "default"},    {IDC_IBEAM, "text"},           {IDC_WAIT, "wait"},
    {IDC_CROSS, "crosshair"},  {IDC_SIZENWSE, "nwse-resize"}, {IDC_SIZENESW, "nesw-resize"},
    {IDC_SIZEWE, "ew-resize"}, {IDC_SIZENS, "ns-resize"},     {IDC_SIZEALL, "move"},
    {IDC_NO, "not-allowed"},   {IDC_HAND, "pointer"},         {IDC_APPSTARTING, "progress"},
    {IDC_HELP, "help"}};

const SystemCursor* FindSystemCursor(HCURSOR cursor) {
    const auto found = std::ranges::find(kSystemCursors, cursor, &SystemCursor::Handle);
    return found == std::end(kSystemCursors) ? nullptr : found;
}

/// A bad handle looks like the arrow.
CursorLook LookOf(HCURSOR cursor) {
    if (!cursor)
        return {"none"};
    if (const SystemCursor* system = FindSystemCursor(cursor))
        return {system->name};
    return {.picture = FindIconPicture(cursor)};
}

HCURSOR ShowCursor(ThreadQueue& queue, HCURSOR cursor, const CursorLook& look) {
    if (std::exchange(queue.cursorLook, look) != look)
        for (const HWND window : TopLevelWindowsOf(queue))
            TellDisplay(*LookUp(window));
    return std::exchange(queue.cursor, cursor);
}

} // namespace

void Platform::ShowArrow(ThreadQueue& queue) {
    const HCURSOR arrow = LoadCursorW(nullptr, IDC_ARROW);
    ShowCursor(queue, arrow, LookOf(arrow));
}

HCURSOR LoadCursorW(HINSTANCE module, int id) {
    if (const auto system = std::ranges::find(kSystemCursors, id, &SystemCursor::id);
        system != std::end(kSystemCursors))
        return system->Handle();
    return CreateCursorFromFile(ResourceBytes(module, MAKEINTRESOURCEW(static_cast<WORD>(id)), RT_CURSOR));
}

BOOL DestroyCursor(HCURSOR cursor) {
    return FindSystemCursor(cursor) || DestroyIcon(cursor);
}

HCURSOR SetCursor(HCURSOR cursor) {
    const CursorLook look = LookOf(cursor);
    const Lock lock = LockScheduler();
    return ShowCursor(CurrentQueue(), cursor, look);
}

HCURSOR GetCursor() {
    const Lock lock = LockScheduler();
    return CurrentQueue().cursor;
}
