#include "plugins/layers/document/TUIDocument.h"

// What objects have in common with their folders, and with each other.

namespace LumoLayer {
namespace {

template <class Look>
bool HasSame(const Look& a, const Look& b) {
    return a == b;
}

/// Files from several places may have one name.
bool IsSameFile(const std::wstring& name, const TPicture& picture, const std::wstring& otherName,
                const TPicture& otherPicture) {
    return name == otherName && (name.empty() || !picture || !otherPicture || *picture == *otherPicture);
}

using WebPicture = std::shared_ptr<const TWebPicture>;

bool IsSame(const WebPicture& a, const WebPicture& b) {
    return a == b || (a && b && *a == *b);
}

bool HasSameIcon(const TIconLook& a, const TIconLook& b) {
    return IsSame(a.FWebPicture, b.FWebPicture) && IsSameFile(a.FIconName, a.FIcon, b.FIconName, b.FIcon);
}

bool HasSameTreeIcon(const TCommonValues& a, const TCommonValues& b) {
    return IsSame(a.FTreeWebPicture, b.FTreeWebPicture) &&
           IsSameFile(a.FTreeIconName, a.FTreeIcon, b.FTreeIconName, b.FTreeIcon);
}

bool HasSameLabel(const auto& a, const auto& b) {
    return HasSame<TLabelLook>(a, b) && a.FHideLabel == b.FHideLabel;
}

std::size_t HashOf(const TLabelLook& label) {
    return label.FLabelColor * 31 + label.FFontSize;
}

std::size_t HashOf(const TLineLook& line) {
    return line.FLineColor * 31 + line.FLineWidth;
}

} // namespace

bool TUIObject::SharesTreeIcon() const {
    // The style has it too, so an object without one must not get the folder's.
    return FParent && HasSameTreeIcon(*this, *FParent);
}

bool TUIFolder::InheritsStyle() const {
    return SharesTreeIcon() && FSpecial == FParent->FSpecial && HasSameIcon(*this, *FParent) &&
           HasSame<TLineLook>(*this, *FParent) && HasSame<TFillLook>(*this, *FParent) && HasSameLabel(*this, *FParent);
}

bool TUIPoint::InheritsStyle() const {
    return SharesTreeIcon() && HasSameIcon(*this, *FParent) && FIconHeading == FParent->FIconHeading &&
           HasSameLabel(*this, *FParent);
}

bool TUILine::InheritsStyle() const {
    return SharesTreeIcon() && HasSame<TLineLook>(*this, *FParent) && HasSameLabel(*this, *FParent);
}

bool TUIPolygon::InheritsStyle() const {
    return SharesTreeIcon() && HasSame<TLineLook>(*this, *FParent) && HasSame<TFillLook>(*this, *FParent) &&
           HasSameLabel(*this, *FParent);
}

bool TUIPoint::LooksLike(const TUIObject& other) const {
    const auto& point = static_cast<const TUIPoint&>(other);
    return HasSameTreeIcon(*this, point) && HasSameIcon(*this, point) && FHotX == point.FHotX && FHotY == point.FHotY &&
           FIconHeading == point.FIconHeading && HasSameLabel(*this, point);
}

bool TUILine::LooksLike(const TUIObject& other) const {
    const auto& line = static_cast<const TUILine&>(other);
    return HasSameTreeIcon(*this, line) && HasSame<TLineLook>(*this, line) && HasSameLabel(*this, line);
}

bool TUIPolygon::LooksLike(const TUIObject& other) const {
    const auto& polygon = static_cast<const TUIPolygon&>(other);
    return HasSameTreeIcon(*this, polygon) && HasSame<TLineLook>(*this, polygon) &&
           HasSame<TFillLook>(*this, polygon) && HasSameLabel(*this, polygon);
}

std::size_t TUIPoint::LookHash() const {
    // Many may still lack their pictures, and look alike so far.
    const std::wstring& picture = FWebPicture ? FWebPicture->FAddress : FIconName.Get();
    return HashOf(static_cast<const TLabelLook&>(*this)) ^ std::hash<std::wstring>()(picture);
}

std::size_t TUILine::LookHash() const {
    return HashOf(static_cast<const TLabelLook&>(*this)) * 31 + HashOf(static_cast<const TLineLook&>(*this));
}

std::size_t TUIPolygon::LookHash() const {
    return (HashOf(static_cast<const TLabelLook&>(*this)) * 31 + HashOf(static_cast<const TLineLook&>(*this))) * 31 +
           FFillColor;
}

void TUIPoint::SetIcon(const TIconLook& icon) {
    const bool isShared = FParent && HasSameIcon(icon, *FParent);
    static_cast<TIconLook&>(*this) = isShared ? *FParent : icon;
    FIconHeading = icon.FIconHeading;
}

} // namespace LumoLayer
