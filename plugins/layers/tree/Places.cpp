#include "plugins/layers/tree/Places.h"

namespace LumoLayer {
namespace {

bool IsWithin(const TUIObject* object, const TUIObject& ancestor) {
    while (object && object != &ancestor)
        object = object->FParent;
    return object != nullptr;
}

/// What lies in an object that has a span is bound by that one.
bool FitsInto(const TUIObject& object, const TTimeSpan& limits) {
    if (object.FHasTimeSpan)
        return object.FBegin >= limits.FBegin && object.FEnd <= limits.FEnd;
    const auto* folder = dynamic_cast<const TUIFolder*>(&object);
    for (int index = 0; folder && index < folder->ChildCount(); ++index)
        if (!FitsInto(folder->Child(index), limits))
            return false;
    return true;
}

} // namespace

TUIFolder& FindTarget(TUIDocument& document, TUIObject* selected) {
    TUIObject* target = selected;
    while (target && (!target->IsFolder() || target->FReadOnly))
        target = target->FParent;
    return target ? static_cast<TUIFolder&>(*target) : document;
}

std::optional<DropPlace> FindDropPlace(TUIDocument& document, TUIObject* target, std::span<TUIObject* const> dragged) {
    if (!target)
        return DropPlace{document, nullptr};
    const auto holdsTarget = [&](const TUIObject* object) { return IsWithin(target, *object); };
    if (std::ranges::any_of(dragged, holdsTarget))
        return std::nullopt;
    if (auto* folder = dynamic_cast<TUIFolder*>(target))
        return DropPlace{*folder, nullptr};
    return DropPlace{*target->FParent, target};
}

std::optional<Refusal> FindRefusal(const DropPlace& place, std::span<TUIObject* const> dragged) {
    const TUIObject& target = place.before ? *place.before : place.folder;
    if (target.FReadOnly || std::ranges::any_of(dragged, &TUIObject::FReadOnly))
        return Refusal{L"Перемещение одного или нескольких объектов было запрещено", L"Ошибка перемещения"};
    if (place.folder.IsInGroup())
        return kNothingIntoGroups;
    const auto fits = [&](const TUIObject* object) { return FitsInto(*object, place.folder); };
    if (place.folder.FHasTimeSpan && !std::ranges::all_of(dragged, fits))
        return Refusal{L"Интервал события одного или нескольких перемещаемых объектов выходит за пределы родительского",
                       L"Ошибка перемещения"};
    return std::nullopt;
}

void MoveObjects(const DropPlace& place, std::span<TUIObject* const> dragged) {
    std::vector<std::unique_ptr<TUIObject>> moving;
    for (TUIObject* object : dragged)
        moving.push_back(object->FParent->RemoveChild(*object));
    for (auto& object : moving)
        if (place.before)
            place.folder.InsertChild(std::move(object), *place.before);
        else
            place.folder.AddChild(std::move(object));
}

} // namespace LumoLayer
