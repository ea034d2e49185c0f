#include "plugins/layers/dialogs/IconFiles.h"

#include "plugins/layers/icons/TIconChooseForm.h"
#include "plugins/layers/kml/Pictures.h"

namespace LumoLayer {

TIconLook BuiltInIcon(std::size_t number) {
    const TJQRaster& raster = TIconChooseForm::rasPicts().Items[number];
    return {raster.GetPicture(), raster.Tag, raster.HotX, raster.HotY};
}

/// The pin stands on its tip, whatever a file or a folder says.
static TIconLook OnItsTip(TIconLook icon) {
    if (icon.FIconName.Get().find(L"defpin.png") != std::wstring::npos) {
        icon.FHotX = 0;
        icon.FHotY = 1;
    }
    return icon;
}

TIconLook IconOrPin(const TIconLook& icon) {
    if (icon.FIcon)
        return OnItsTip(icon);
    TIconLook pin = BuiltInIcon(TIconChooseForm::kPin);
    pin.FIconHeading = icon.FIconHeading;
    return pin;
}

std::wstring SaveIcon(const std::wstring& folder, std::wstring name, const TPicture& picture) {
    if (picture && !name.empty())
        StorePicture(folder, name, *picture);
    return name;
}

TIconLook StoredIcon(const std::wstring& folder, TIconLook icon) {
    icon.FIconName = SaveIcon(folder, icon.FIconName, icon.FIcon);
    return OnItsTip(std::move(icon));
}

} // namespace LumoLayer
