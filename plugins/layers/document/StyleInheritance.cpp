#include "plugins/layers/document/TUIDocument.h"

// What objects have in common with their folders.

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
    return a == b || (a && b && a->FAddress == b->FAddress && a->FForeign == b->FForeign);
}

bool HasSameIcon(const TIconLook& a, const TIconLook& b) {
    return IsSame(a.FWebPicture, b.FWebPicture) && IsSameFile(a.FIconName, a.FIcon, b.FIconName, b.FIcon);
}

bool HasSameLabel(const auto& object, const TUIFolder& folder) {
    return HasSame<TLabelLook>(object, folder) && object.FHideLabel == folder.FHideLabel;
}

} // namespace

bool TUIObject::SharesTreeIcon() const {
    // The style has it too, so an object without one must not get the folder's.
    return FParent && IsSame(FTreeWebPicture, FParent->FTreeWebPicture) &&
           IsSameFile(FTreeIconName, FTreeIcon, FParent->FTreeIconName, FParent->FTreeIcon);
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

void TUIPoint::SetIcon(const TIconLook& icon) {
    const bool isShared = FParent && HasSameIcon(icon, *FParent);
    static_cast<TIconLook&>(*this) = isShared ? *FParent : icon;
    FIconHeading = icon.FIconHeading;
}

} // namespace LumoLayer
