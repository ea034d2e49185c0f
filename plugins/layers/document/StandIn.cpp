#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {

#define KML_ARGUMENTS TKMLDocument*, TKMLParser&, bool, TKMLGeometry*, TKMLFeature&

void TUIObject::LoadFromKML(KML_ARGUMENTS) {}
void TUIObject::LoadCommonValues(TKMLDocument*, TKMLParser&, bool, TKMLFeature&) {}

void TUIFolder::LoadFromKML(KML_ARGUMENTS) {}
void TUIFolder::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUIFolder::SaveStyle(TKMLDocument&, TKMLParser&) {}
void TUIFolder::ResetPresentation() {}
void TUIFolder::UpdatePresentation() {}

void TUIGroup::LoadFromKML(KML_ARGUMENTS) {}
void TUIGroup::SaveToKML(TKMLContainer&, TKMLParser&) {}

void TUIMapObject::SetPositionFromMap(const TMapPointRec&) {}
bool TUIMapObject::CheckInsideMap() {
    return false;
}
void TUIMapObject::Locate() {}
TMapRectRec TUIMapObject::GetExtent() const {
    return {};
}
void TUIMapObject::LoadFromKML(KML_ARGUMENTS) {}
void TUIMapObject::SaveToKML(TKMLContainer&, TKMLParser&) {}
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
void TUIPoint::LoadFromKML(KML_ARGUMENTS) {}
void TUIPoint::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUIPoint::SaveStyle(TKMLDocument&, TKMLParser&) {}
void TUIPoint::ResetPresentation() {}
void TUIPoint::UpdatePresentation() {}
void TUIPoint::BuildShapeStyle() {}

void TUILine::LoadFromKML(KML_ARGUMENTS) {}
void TUILine::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUILine::SaveStyle(TKMLDocument&, TKMLParser&) {}
void TUILine::BuildShapeStyle() {}

void TUIPolygon::LoadFromKML(KML_ARGUMENTS) {}
void TUIPolygon::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUIPolygon::SaveStyle(TKMLDocument&, TKMLParser&) {}
void TUIPolygon::BuildShapeStyle() {}

} // namespace LumoLayer
