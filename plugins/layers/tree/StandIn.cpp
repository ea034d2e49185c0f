#include "plugins/layers/tree/TLayerActions.h"

namespace LumoLayer {

TLayerTree::TLayerTree(TLayerSession&, HWND, Events) {}
TLayerTree::~TLayerTree() = default;
TPicture TLayerTree::GetIcon(int) {
    return nullptr;
}
void TLayerTree::Clear() {}
void TLayerTree::AddObjectNode(TUIObject&, TUIFolder*) {}
void TLayerTree::RefreshNode(TUIObject&) {}
void TLayerTree::DeleteNode(TUIObject&) {}
std::vector<TUIObject*> TLayerTree::Selected() const {
    return {};
}
void TLayerTree::Select(TUIObject*) {}
TUIObject* TLayerTree::First() const {
    return nullptr;
}
TUIObject* TLayerTree::FindNotesFolder() const {
    return nullptr;
}
int TLayerTree::CountTimeSpans() const {
    return 0;
}

TLayerActions::TLayerActions(TLayerSession&, TLayerTree&, HWND) {}
TLayerActions::~TLayerActions() = default;
HWND TLayerActions::barMain() const {
    return nullptr;
}
HWND TLayerActions::barButtons() const {
    return nullptr;
}
void TLayerActions::Run(int) {}
void TLayerActions::UpdateActions() {}
void TLayerActions::ShowMenu(POINT) {}
void TLayerActions::EditObject(TUIObject&) {}
void TLayerActions::PropertyDialogClosed() {}
void TLayerActions::OpenLayerFile(const std::wstring&) {}
void TLayerActions::AddNoteAtContextMenu() {}

} // namespace LumoLayer
