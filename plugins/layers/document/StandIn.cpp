#include "plugins/layers/document/TUIProxy.h"

namespace LumoLayer {

#define KML_ARGUMENTS TKMLDocument*, TKMLParser&, bool, TKMLGeometry*, TKMLFeature&

TUIObject::TUIObject(TUIKind kind, TUIDocument& document) : FKind(kind), FHandle(1), FDocument(document) {}
TUIObject::~TUIObject() = default;
std::wstring TUIObject::GetDisplayName() const {
    return FName;
}
bool TUIObject::IsInGroup() const {
    return false;
}
bool TUIObject::PassesTimeFilter() const {
    return true;
}
void TUIObject::LoadFromKML(KML_ARGUMENTS) {}
void TUIObject::LoadCommonValues(TKMLDocument*, TKMLParser&, bool, TKMLFeature&) {}

TUIFolder::TUIFolder(TUIDocument& document, TUIKind kind) : TUIObject(kind, document) {}
TUIFolder::~TUIFolder() = default;
void TUIFolder::Append(std::unique_ptr<TUIObject> object) {
    object->FParent = this;
    FChildren.push_back(std::move(object));
}
void TUIFolder::AddChild(std::unique_ptr<TUIObject> object) {
    Append(std::move(object));
}
std::unique_ptr<TUIObject> TUIFolder::InsertChild(std::unique_ptr<TUIObject> object, TUIObject&) {
    return object;
}
std::unique_ptr<TUIObject> TUIFolder::RemoveChild(TUIObject&) {
    return nullptr;
}
void TUIFolder::Clear() {
    FChildren.clear();
}
void TUIFolder::CreateChildFromKML(KML_ARGUMENTS) {}
void TUIFolder::LoadFromKML(KML_ARGUMENTS) {}
void TUIFolder::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUIFolder::SaveStyle(TKMLDocument&, TKMLParser&) {}
bool TUIFolder::InheritsStyle() const {
    return false;
}
TMapRectRec TUIFolder::GetExtent() const {
    return {};
}
bool TUIFolder::GetVisible() {
    return true;
}
void TUIFolder::ResetPresentation() {}
void TUIFolder::UpdatePresentation() {}
void TUIFolder::ResetAll() {}
void TUIFolder::UpdateAll() {}
void TUIFolder::ApplyTimeFilter() {}

TUIGroup::TUIGroup(TUIDocument& document) : TUIFolder(document, TUIKind::Group) {}
TUIGroup::~TUIGroup() = default;
void TUIGroup::LoadFromKML(KML_ARGUMENTS) {}
void TUIGroup::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUIGroup::UpdatePresentation() {}
void TUIGroup::StartTimers() {}
void TUIGroup::PauseTimer() {}
void TUIGroup::ResumeTimer() {}
void TUIGroup::ReloadFrom(TKMLDocument*, TKMLParser&, TKMLContainer&) {}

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
void TUIPoint::SetIcon(const TIconLook& icon) {
    static_cast<TIconLook&>(*this) = icon;
}
void TUIPoint::ParseMapNote(std::wstring_view) {}
TMapRectRec TUIPoint::GetExtent() const {
    return {};
}
void TUIPoint::LoadFromKML(KML_ARGUMENTS) {}
void TUIPoint::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUIPoint::SaveStyle(TKMLDocument&, TKMLParser&) {}
bool TUIPoint::InheritsStyle() const {
    return false;
}
void TUIPoint::ResetPresentation() {}
void TUIPoint::UpdatePresentation() {}
void TUIPoint::BuildShapeStyle() {}

void TUILine::LoadFromKML(KML_ARGUMENTS) {}
void TUILine::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUILine::SaveStyle(TKMLDocument&, TKMLParser&) {}
bool TUILine::InheritsStyle() const {
    return false;
}
void TUILine::BuildShapeStyle() {}

void TUIPolygon::LoadFromKML(KML_ARGUMENTS) {}
void TUIPolygon::SaveToKML(TKMLContainer&, TKMLParser&) {}
void TUIPolygon::SaveStyle(TKMLDocument&, TKMLParser&) {}
bool TUIPolygon::InheritsStyle() const {
    return false;
}
void TUIPolygon::BuildShapeStyle() {}

TUIDocument::TUIDocument(TDocumentSurroundings around) : TUIFolder(*this), surroundings(std::move(around)) {}
TUIDocument::~TUIDocument() = default;
void TUIDocument::Close() {}
bool TUIDocument::LoadReleasePart(const std::wstring&, bool) {
    return true;
}
bool TUIDocument::AppendUserPart(const std::wstring&) {
    return true;
}
void TUIDocument::RemoveUserPart() {}
bool TUIDocument::IsInUserPart(const TUIObject&) const {
    return true;
}
bool TUIDocument::SaveReleasePart(const std::wstring&) {
    return true;
}
bool TUIDocument::SaveUserPart(const std::wstring&) {
    return true;
}
bool TUIDocument::SaveObject(const std::wstring&, TUIObject&) {
    return true;
}
TUIDocument::Opened TUIDocument::OpenFile(const std::wstring&, bool, const std::function<void(TUIObject&)>&) {
    return {};
}
TUIFolder& TUIDocument::AddMapNotesFolder(const std::wstring&, const TPicture&, const std::wstring&,
                                          const std::wstring&) {
    return *this;
}
TUILayerObject* TUIDocument::TakeIdentifiedObject() {
    return nullptr;
}
TUIObject* TUIDocument::FindObject(ULONG) {
    return nullptr;
}
void TUIDocument::ReloadGroup(const std::wstring&, TUIGroup&) {}
void TUIDocument::StartGroupTimers() {}
void TUIDocument::PauseGroupTimers() {}
std::unique_ptr<TUIObject> TUIDocument::RemoveChild(TUIObject&) {
    return nullptr;
}
void TUIDocument::ApplyTimeFilter() {}

TUIProxy::TUIProxy(TUIKind kind, TUIFolder& parent, const std::optional<TMapPointRec>&)
    : FKind(kind), FParent(&parent) {}
TUIProxy::TUIProxy(TUIObject& object) : FKind(object.FKind), FObject(&object), FParent(object.FParent) {}
void TUIProxy::Commit() {}

} // namespace LumoLayer
