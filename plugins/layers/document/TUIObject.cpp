#include "plugins/layers/document/Moments.h"
#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {

TUIObject::TUIObject(TUIKind kind, TUIDocument& document)
    : FKind(kind), FHandle(++document.FLastHandle), FDocument(document) {
    document.FObjects.emplace(FHandle, this);
}

TUIObject::~TUIObject() {
    FDocument.FObjects.erase(FHandle);
}

TJQMap& TUIObject::Map() const {
    return FDocument.surroundings.map;
}

std::wstring TUIObject::GetDisplayName() const {
    return FHasTimeSpan ? FName + L" [с " + DateTimeText(FBegin) + L" по " + DateTimeText(FEnd) + L']' : FName;
}

bool TUIObject::IsInGroup() const {
    return FKind == TUIKind::Group || (FParent && FParent->IsInGroup());
}

bool TUIObject::PassesTimeFilter() const {
    if (!FHasTimeSpan)
        return true;
    if (FDocument.FRangeFilter)
        return FBegin < FDocument.FEnd && FEnd > FDocument.FBegin;
    return !FDocument.FNowFilter || (FBegin <= FDocument.FNow && FEnd >= FDocument.FNow);
}

void TUIObject::EndSave() {
    FStyle = nullptr;
}

} // namespace LumoLayer
