#include "plugins/layers/coords/TCoordStyleFrame.h"

namespace LumoLayer {

TCoordStyleFrame::TCoordStyleFrame(TJQBaseView&, TJQMap&, HWND, std::function<void(bool)>) {}
void TCoordStyleFrame::Load(const TUIProxy&) {}
void TCoordStyleFrame::Store(TUIProxy&) const {}
bool TCoordStyleFrame::Check() {
    return true;
}
bool TCoordStyleFrame::ValidateCoordinates() {
    return true;
}
void TCoordStyleFrame::DropMasks() {}
bool TCoordStyleFrame::IsByAddress() const {
    return false;
}
void TCoordStyleFrame::ShowPosition(const TMapPointRec&) {}
void TCoordStyleFrame::TakeFeatureAddress(VeskCore::IFeature*) {}
void TCoordStyleFrame::OnCommand(int, int) {}

} // namespace LumoLayer
