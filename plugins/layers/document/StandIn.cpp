#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {



void TUIFolder::ResetPresentation() {}
void TUIFolder::UpdatePresentation() {}


bool TUIMapObject::CheckInsideMap() {
    return false;
}
void TUIMapObject::Locate() {}
TMapRectRec TUIMapObject::GetExtent() const {
    return {};
}
void TUIMapObject::ResetPresentation() {}
void TUIMapObject::UpdatePresentation() {}

TUILayerObject::~TUILayerObject() = default;
void TUILayerObject::ShowInfoCard() {}
void TUILayerObject::SetCardTab(const ComPtr<VeskCore::ICalloutTab>&) {}
TMapRectRec TUILayerObject::GetExtent() const {
    return {};
}
void TUILayerObject::SetVisible(bool visible) {
    FVisible = visible;
}
void TUILayerObject::HideOnMap() {}
void TUILayerObject::ShowOnMap() {}
void TUILayerObject::ResetPresentation() {}
void TUILayerObject::UpdatePresentation() {}

TUIPoint::~TUIPoint() = default;
TMapRectRec TUIPoint::GetExtent() const {
    return {};
}
void TUIPoint::ResetPresentation() {}
void TUIPoint::UpdatePresentation() {}
void TUIPoint::BuildShapeStyle() {}

void TUILine::BuildShapeStyle() {}

void TUIPolygon::BuildShapeStyle() {}

} // namespace LumoLayer
