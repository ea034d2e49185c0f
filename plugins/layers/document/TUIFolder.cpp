#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {
namespace {

/// In map coordinates, on each side of an only child, which may be a mere point.
constexpr double kMargin = 10;

TMapRectRec Union(const TMapRectRec& a, const TMapRectRec& b) {
    return {std::min(a.MinX, b.MinX), std::min(a.MinY, b.MinY), std::max(a.MaxX, b.MaxX), std::max(a.MaxY, b.MaxY)};
}

TJQShape* ShapeOf(const TUIObject& object) {
    const auto* drawn = dynamic_cast<const TUILayerObject*>(&object);
    return drawn ? drawn->Shape() : nullptr;
}

} // namespace

TUIFolder::TUIFolder(TUIDocument& document, TUIKind kind) : TUIObject(kind, document) {}

TUIFolder::~TUIFolder() {
    Clear();
    ReleaseImplementor(FLayer);
}

void TUIFolder::Clear() {
    std::exchange(FChildren, {}).clear(); // they still ask their folder for its layer
}

void TUIFolder::DestroyChildren(int first, int last) {
    const auto begin = FChildren.begin() + first;
    const auto end = FChildren.begin() + last;
    const std::vector<std::unique_ptr<TUIObject>> removed(std::make_move_iterator(begin), std::make_move_iterator(end));
    FChildren.erase(begin, end); // they still ask their folder for its layer
}

void TUIFolder::TakeChildren(TUIFolder& from) {
    for (auto& child : std::exchange(from.FChildren, {}))
        Append(std::move(child));
}

void TUIFolder::Append(std::unique_ptr<TUIObject> object) {
    object->FParent = this;
    FChildren.push_back(std::move(object));
}

/// From the end, where a reload begins to take out what may be a hundred thousand.
std::vector<std::unique_ptr<TUIObject>>::iterator TUIFolder::Find(const TUIObject& child) {
    const auto found =
        std::ranges::find(FChildren.rbegin(), FChildren.rend(), &child, &std::unique_ptr<TUIObject>::get);
    return found != FChildren.rend() ? found.base() - 1 : FChildren.end();
}

void TUIFolder::AddChild(std::unique_ptr<TUIObject> object) {
    Append(std::move(object));
    Show(*FChildren.back());
    FDocument.Changed();
}

std::unique_ptr<TUIObject> TUIFolder::InsertChild(std::unique_ptr<TUIObject> object, TUIObject& before) {
    const auto place = Find(before);
    if (place == FChildren.end())
        return object;
    object->FParent = this;
    Show(**FChildren.insert(place, std::move(object)));
    FDocument.Changed();
    return nullptr;
}

std::unique_ptr<TUIObject> TUIFolder::RemoveChild(TUIObject& child) {
    FDocument.Changed();
    return TakeOut(child);
}

std::unique_ptr<TUIObject> TUIFolder::TakeOut(TUIObject& child) {
    const auto place = Find(child);
    if (place == FChildren.end())
        return nullptr;
    child.ResetAll();
    if (const TJQShape* shape = ShapeOf(child); shape && FLayer)
        FLayer->RemoveShape(*shape);
    std::unique_ptr<TUIObject> removed = std::move(*place);
    FChildren.erase(place);
    removed->FParent = nullptr;
    return removed;
}

void TUIFolder::Show(TUIObject& child) {
    if (TJQShape* shape = ShapeOf(child); shape && FLayer && !FLayer->HasShape(*shape))
        FLayer->AddShape(*shape);
    child.UpdateAll();
}

void TUIFolder::CreateChildFromKML(TKMLDocument* document, TKMLParser& parser, bool readOnly, TKMLGeometry* geometry,
                                   TKMLFeature& feature) {
    const auto make = [&]<class Kind>(std::type_identity<Kind>) {
        Make<Kind>().LoadFromKML(document, parser, readOnly, geometry, feature);
    };
    if (const auto* container = dynamic_cast<TKMLContainer*>(&feature)) {
        if (auto* inner = dynamic_cast<TKMLDocument*>(&feature))
            document = inner; // with styles of its own
        return container->refresh && !IsInGroup() ? make(std::type_identity<TUIGroup>())
                                                  : make(std::type_identity<TUIFolder>());
    }

    const auto* placemark = dynamic_cast<TKMLPlaceMark*>(&feature);
    if (!placemark)
        return;
    TKMLGeometry* const shape = geometry ? geometry : placemark->geometry.get();
    auto* const point = dynamic_cast<TKMLPoint*>(shape);
    if (point && !parser.isOwn && !placemark->HasPlace(*point))
        return;
    if (const auto* several = dynamic_cast<const TKMLMultiGeometry*>(shape)) {
        for (const auto& part : several->geometries)
            CreateChildFromKML(document, parser, readOnly, part.get(), feature);
    } else if (dynamic_cast<const TKMLPolygon*>(shape)) {
        make(std::type_identity<TUIPolygon>());
    } else if (dynamic_cast<const TKMLLineString*>(shape)) {
        make(std::type_identity<TUILine>());
    } else if (shape && shape->GetTagName() == TKMLPoint::kTagName) { // not a ring
        make(std::type_identity<TUIPoint>());
    }
}

TMapRectRec TUIFolder::GetExtent() const {
    std::optional<TMapRectRec> extent;
    for (const auto& child : FChildren) {
        const TMapRectRec part = child->FVisible ? child->GetExtent() : TMapRectRec();
        if (part != TMapRectRec())
            extent = extent ? Union(*extent, part) : part;
    }
    if (extent && ChildCount() == 1)
        extent = {extent->MinX - kMargin, extent->MinY - kMargin, extent->MaxX + kMargin, extent->MaxY + kMargin};
    return extent.value_or(TMapRectRec());
}

bool TUIFolder::GetVisible() {
    FVisible = std::ranges::count_if(FChildren, [](const auto& child) { return child->GetVisible(); }) > 0;
    return FVisible && (!FLayer || FLayer->VisibleState);
}

void TUIFolder::ApplyTimeFilter() {
    FLayer->Visibility.Visible = PassesTimeFilter();
}

void TUIFolder::EndSave() {
    TUIObject::EndSave();
    for (const auto& child : FChildren)
        child->EndSave();
}

void TUIFolder::ResetAll() {
    for (const auto& child : FChildren)
        child->ResetAll();
    ResetPresentation();
}

void TUIFolder::UpdateAll() {
    UpdatePresentation();
    for (const auto& child : FChildren)
        child->UpdateAll();
}

} // namespace LumoLayer
