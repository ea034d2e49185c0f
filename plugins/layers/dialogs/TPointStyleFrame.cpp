#include "plugins/layers/dialogs/TPointStyleFrame.h"

#include "plugins/layers/dialogs/IconFiles.h"

namespace LumoLayer {

TPointStyleFrame::TPointStyleFrame(HWND parent, std::function<void()> onChange) : TStyleFrame(std::move(onChange)) {
    CreateGroups({LabelGroup(kTop)}, parent);
}

void TPointStyleFrame::Load(const TUIProxy& proxy) {
    LoadLabel(proxy);
    m_icon = IconOrPin(proxy);
    Changed();
}

void TPointStyleFrame::Store(TUIProxy& proxy, const std::wstring& resourceFolder) const {
    StoreLabel(proxy);
    static_cast<TIconLook&>(proxy) = StoredIcon(resourceFolder, m_icon);
}

void TPointStyleFrame::TakeChosenIcon(const TIconChooseForm& chooser) {
    m_icon = {chooser.Picture, chooser.Filename, chooser.HotX, chooser.HotY, m_icon.FIconHeading};
    Changed();
}

} // namespace LumoLayer
