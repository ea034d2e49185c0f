#include "plugins/layers/tools/TUITool.h"

namespace LumoLayer {

TUITool::TUITool(TJQMap&, std::vector<TMapPointRec>&, Events) {}
TUITool::~TUITool() = default;
void TUITool::WriteBack() const {}
TUIPointTool::TUIPointTool(TJQMap& map, std::vector<TMapPointRec>& target, Events events)
    : TUITool(map, target, events) {}
void TUIPointTool::SetIcon(const TIconLook&) {}
TUILineTool::TUILineTool(TJQMap& map, std::vector<TMapPointRec>& target, Events events)
    : TUITool(map, target, events) {}
void TUILineTool::SetLook(const TLineLook&) {}
TUIPolyTool::TUIPolyTool(TJQMap& map, std::vector<TMapPointRec>& target, Events events)
    : TUITool(map, target, events) {}
void TUIPolyTool::SetLook(const TLineLook&, const TFillLook&) {}

} // namespace LumoLayer
