#include "plugins/layers/document/TUIDocument.h"

// What objects have in common with their folders.

namespace LumoLayer {
namespace {

template <class Look>
bool HasSame(const Look& a, const Look& b) {
    return a == b;
}

bool HasSameLabel(const auto& object, const TUIFolder& folder) {
    return HasSame<TLabelLook>(object, folder) && object.FHideLabel == folder.FHideLabel;
}

} // namespace

bool TUIObject::SharesTreeIcon() const {
    // The style has it too, so an object without one must not get the folder's.
    return FParent && FTreeIconName == FParent->FTreeIconName;
}

bool TUIFolder::InheritsStyle() const {
    return SharesTreeIcon() && FSpecial == FParent->FSpecial && FIconName == FParent->FIconName &&
           HasSame<TLineLook>(*this, *FParent) && HasSame<TFillLook>(*this, *FParent) && HasSameLabel(*this, *FParent);
}

bool TUIPoint::InheritsStyle() const {
    return SharesTreeIcon() && FIconName == FParent->FIconName && FIconHeading == FParent->FIconHeading &&
           HasSameLabel(*this, *FParent);
}

bool TUILine::InheritsStyle() const {
    return SharesTreeIcon() && HasSame<TLineLook>(*this, *FParent) && HasSameLabel(*this, *FParent);
}

bool TUIPolygon::InheritsStyle() const {
    return SharesTreeIcon() && HasSame<TLineLook>(*this, *FParent) && HasSame<TFillLook>(*this, *FParent) &&
           HasSameLabel(*this, *FParent);
}

void TUIPoint::SetIcon(const TIconLook& icon) {
    const bool isShared = FParent && icon.FIconName == FParent->FIconName;
    static_cast<TIconLook&>(*this) = isShared ? *FParent : icon;
    FIconHeading = icon.FIconHeading;
}

} // namespace LumoLayer
