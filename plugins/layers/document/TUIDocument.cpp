#include "plugins/layers/document/TUIDocument.h"

#include "plugins/layers/document/Moments.h"

using namespace VeskCore;

namespace LumoLayer {

TUIDocument::TUIDocument(TDocumentSurroundings around) : TUIFolder(*this), surroundings(std::move(around)) {
    FName = L"Дополнительные слои";
    FDescription = L"Отображение дополнительных пользовательских слоев, включая слой «Заметки на карте».\r\n\r\n"
                   L"В выпадающем списке можно включить или отключить отображение каждого отдельного "
                   L"пользовательского слоя.";
    FTreeIcon = surroundings.documentIcon;
    FAllScales = true;
    FHideLabel = true; // as for all that comes without a look
    static_cast<TIconLook&>(*this) = {surroundings.defaultIcon, L"defpin.png", 0.5, 1};

    ApiCall([&] {
        FSelection = Ask(surroundings.map.Map, &IMap::GetSelection, L"LumoLayerSelector", VARIANT_TRUE);
        Tell(FSelection, &ISelection::put_Color, 0x0066FF);
    });
    TUIFolder::UpdatePresentation();
}

TUIDocument::~TUIDocument() {
    Close();
}

void TUIDocument::Close() {
    FClosed = true;
    FWebPictures.Stop();
    FParsers.Abort();
    Clear();
    ReleaseImplementor(FLayer);
    if (const auto selection = std::exchange(FSelection, nullptr))
        selection->RemoveAllFeatures();
}

void TUIDocument::ApplyTimeFilter() {
    FNow = Now(); // so that what is on now follows the clock
}

TUIObject* TUIDocument::FindObject(ULONG handle) {
    const auto found = FObjects.find(handle);
    return found != FObjects.end() ? found->second : nullptr;
}

TUILayerObject* TUIDocument::TakeIdentifiedObject() {
    return dynamic_cast<TUILayerObject*>(FindObject(std::exchange(FIdentifiedObject, 0)));
}

void TUIDocument::InsertChildren(TChildren::Objects objects, const TUIObject* before) {
    if (before && !IsInUserPart(*before))
        FUserPartStart += static_cast<int>(objects.size());
    TUIFolder::InsertChildren(std::move(objects), before);
}

TChildren::Objects TUIDocument::RemoveChildren(std::span<TUIObject* const> children) {
    const std::unordered_set<const TUIObject*> removed(children.begin(), children.end());
    const auto goes = [&](const auto& child) { return removed.contains(child.get()); };
    FUserPartStart -=
        static_cast<int>(std::count_if(FChildren->begin(), FChildren->begin() + std::max(FUserPartStart, 0), goes));
    return TUIFolder::RemoveChildren(children);
}

void TUIDocument::RemoveBothParts() {
    FUserPartStart = 0;
    Clear();
}

void TUIDocument::RemoveObjects(const std::unordered_set<ULONG>& handles) {
    const auto stays = [&](const auto& child) { return !handles.contains(child->FHandle); };
    TChildren::Objects& children = FChildren.Change();
    const auto firstToGo = std::stable_partition(children.begin(), children.end(), stays);
    DestroyChildren(static_cast<int>(firstToGo - children.begin()), ChildCount());
    FUserPartStart = std::min(FUserPartStart, ChildCount());
    Changed();
}

bool TUIDocument::IsInUserPart(const TUIObject& object) const {
    const TUIObject* top = &object;
    while (top->FParent && top->FParent != this)
        top = top->FParent;
    const auto releaseEnd = FChildren->begin() + std::max(FUserPartStart, 0);
    return std::ranges::find(FChildren->begin(), releaseEnd, top, &std::unique_ptr<TUIObject>::get) == releaseEnd;
}

void TUIDocument::Changed() {
    ++FVersion;
    surroundings.onChanged();
}

} // namespace LumoLayer
