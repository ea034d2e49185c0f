#include "plugins/layers/document/TUIDocument.h"

#include <cwchar>

namespace LumoLayer {

static std::wstring MomentText(DATE moment) {
    SYSTEMTIME time{};
    VariantTimeToSystemTime(moment, &time);
    wchar_t text[std::size(L"DD.MM.YYYY HH:MM")];
    std::swprintf(text, std::size(text), L"%02u.%02u.%04u %02u:%02u", time.wDay, time.wMonth, time.wYear, time.wHour,
                  time.wMinute);
    return text;
}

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
    return FHasTimeSpan ? FName + L" [с " + MomentText(FBegin) + L" по " + MomentText(FEnd) + L']' : FName;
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
