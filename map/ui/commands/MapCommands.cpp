#include "map/ui/commands/MapCommands.h"

#include "core/text/StringResource.h"
#include "map/view/IJQMapView.h"
#include "map/view/tools/IJQTool.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menus.h"

using namespace jqMap;

namespace {

/// Numbers in resources/strings.
enum CommandText : UINT {
    kTextIdentify = 50011,
    kTextZoomFrame,
    kTextMeasure,
    kTextRadius,
    kTextBack,
    kTextForward,
    kTextWholeMap,
};

struct Command {
    CommandText id;
    UINT key;
    bool withShift = false;
    int tool = 0; ///< that it selects
};

constexpr Command kCommands[] = {
    {kTextIdentify, 'I', false, kToolIdentify},
    {kTextZoomFrame, 'Z', false, kToolZoomIn},
    {kTextMeasure, 'M', false, kToolMeasure},
    {kTextRadius, 'R', false, kToolCircle},
    {kTextBack, VK_BACK},
    {kTextForward, VK_BACK, true},
    {kTextWholeMap, VK_HOME},
};

bool IsAvailable(const IJQMapView& view, const Command& command) {
    if (command.tool != 0)
        return view.GetTool(command.tool) != nullptr;
    return command.id == kTextWholeMap || view.CanNavigateHistory(command.id == kTextBack);
}

void Execute(IJQMapView& view, const Command& command) {
    if (command.tool != 0)
        view.SetCurrentTool(command.tool);
    else if (command.id == kTextWholeMap)
        view.SetExtent(std::nullopt);
    else
        view.NavigateHistory(command.id == kTextBack);
}

template <class Predicate>
bool ExecuteFirst(IJQMapView& view, Predicate matches) {
    const auto command = std::ranges::find_if(kCommands, matches);
    if (command == std::end(kCommands) || !IsAvailable(view, *command))
        return false;
    Execute(view, *command);
    return true;
}

HMENU CreateMapMenu(const IJQMapView& view) {
    const HMENU menu = CreatePopupMenu();
    for (const Command& command : kCommands) {
        if (command.id == kTextBack)
            AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
        const UINT checked = command.tool != 0 && command.tool == view.GetCurrentToolId() ? MF_CHECKED : MF_STRING;
        AppendMenuW(menu, IsAvailable(view, command) ? checked : MF_GRAYED, command.id,
                    LoadStringResource(command.id).c_str());
    }
    return menu;
}

} // namespace

void RunMapMenu(IJQMapView& view, POINT screenPoint) {
    const HMENU menu = CreateMapMenu(view);
    const UINT chosen = TrackPopupMenu(menu, TPM_RETURNCMD, screenPoint.x, screenPoint.y, 0, view.GetWindow(), nullptr);
    DestroyMenu(menu);
    ExecuteFirst(view, [&](const Command& command) { return command.id == chosen; });
}

bool RunMapShortcut(IJQMapView& view, UINT key) {
    const bool shift = GetKeyState(VK_SHIFT) < 0;
    return GetKeyState(VK_CONTROL) >= 0 &&
           ExecuteFirst(view, [&](const Command& command) { return command.key == key && command.withShift == shift; });
}
