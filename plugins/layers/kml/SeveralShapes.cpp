#include "plugins/layers/kml/SeveralShapes.h"

#include "plugins/layers/kml/Uids.h"

namespace LumoLayer {
namespace {

TKMLMultiGeometry* SeveralOf(const TKMLPlaceMark& mark) {
    return dynamic_cast<TKMLMultiGeometry*>(mark.geometry.get());
}

/// What stands behind the number.
std::wstring_view RestOfUid(const TKMLFeature& feature) {
    const std::wstring_view uid = feature.uid;
    return uid.substr(std::min(uid.find_first_of(L".+"), uid.size()));
}

bool FollowsInUid(const TKMLFeature& next, const TKMLFeature& mark, std::size_t shapes) {
    if (next.uid.empty() || mark.uid.empty()) // as in files for others
        return next.uid == mark.uid;
    return UidOf(next) == UidOfShape(UidOf(mark), shapes) && RestOfUid(next) == RestOfUid(mark) &&
           next.uid.find(L'+') == next.uid.npos;
}

bool HaveSameSpan(const TKMLFeature& one, const TKMLFeature& other) {
    const auto *span = dynamic_cast<const TKMLTimeSpan*>(one.time.get()),
               *otherSpan = dynamic_cast<const TKMLTimeSpan*>(other.time.get());
    return span && otherSpan ? span->begin == otherSpan->begin && span->end == otherSpan->end
                             : !one.time && !other.time;
}

bool HaveSameAddress(const TKMLFeature& one, const TKMLFeature& other) {
    return one.address && other.address ? *one.address == *other.address : !one.address && !other.address;
}

/// The values that our own marks have.
bool DifferOnlyInShape(const TKMLFeature& one, const TKMLFeature& other) {
    return one.Id == other.Id && one.name == other.name && one.description == other.description &&
           one.visibility == other.visibility && one.styleUrl == other.styleUrl && HaveSameSpan(one, other) &&
           HaveSameAddress(one, other);
}

std::unique_ptr<TKMLPlaceMark> CopyWithoutShape(const TKMLPlaceMark& mark) {
    auto copy = std::make_unique<TKMLPlaceMark>();
    copy->Owner = mark.Owner;
    copy->Id = mark.Id;
    copy->name = mark.name;
    copy->description = mark.description;
    copy->visibility = mark.visibility;
    copy->styleUrl = mark.styleUrl;
    if (const auto* span = dynamic_cast<const TKMLTimeSpan*>(mark.time.get())) {
        auto& own = static_cast<TKMLTimeSpan&>(copy->GetTimeSpan());
        own.begin = span->begin;
        own.end = span->end;
    }
    if (mark.address)
        copy->address = std::make_unique<TKMLAddress>(*mark.address);
    return copy;
}

} // namespace

bool JoinShapes(TKMLFeature& mark, TKMLFeature& next) {
    if (!next.name.IsCopyOf(mark.name) && !next.description.IsCopyOf(mark.description))
        return false;
    auto *const first = dynamic_cast<TKMLPlaceMark*>(&mark), *const other = dynamic_cast<TKMLPlaceMark*>(&next);
    if (!first || !other || !first->geometry || !other->geometry || SeveralOf(*other) || !DifferOnlyInShape(mark, next))
        return false;
    TKMLMultiGeometry* several = SeveralOf(*first);
    if (!FollowsInUid(next, mark, several ? several->geometries.size() : 1))
        return false;
    if (!several) {
        auto shape = std::move(first->geometry);
        several = &first->MakeMultiGeometry();
        several->geometries.push_back(std::move(shape));
    }
    several->geometries.push_back(std::move(other->geometry));
    return true;
}

std::vector<std::unique_ptr<TKMLFeature>> SplitShapes(std::unique_ptr<TKMLFeature> feature) {
    std::vector<std::unique_ptr<TKMLFeature>> marks;
    auto* const mark = dynamic_cast<TKMLPlaceMark*>(feature.get());
    TKMLMultiGeometry* const several = mark ? SeveralOf(*mark) : nullptr;
    marks.push_back(std::move(feature));
    if (!several || several->geometries.empty())
        return marks;
    auto shapes = std::move(several->geometries);
    mark->geometry = std::move(shapes.front());
    for (std::size_t i = 1; i < shapes.size(); ++i) {
        auto next = CopyWithoutShape(*mark);
        next->uid = UidText(UidOfShape(UidOf(*mark), i)).append(RestOfUid(*mark));
        next->geometry = std::move(shapes[i]);
        marks.push_back(std::move(next));
    }
    return marks;
}

} // namespace LumoLayer
