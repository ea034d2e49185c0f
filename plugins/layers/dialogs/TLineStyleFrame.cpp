#include "plugins/layers/dialogs/TLineStyleFrame.h"

namespace LumoLayer {

TLineStyleFrame::TLineStyleFrame(HWND parent, std::function<void()> onChange) : TStyleFrame(std::move(onChange)) {
    CreateGroups({LineGroup(L"Линия", kTop), LabelGroup(kTop + kStep)}, parent);
}

void TLineStyleFrame::Load(const TUIProxy& proxy) {
    ShowLine(proxy);
    LoadLabel(proxy);
    Changed();
}

void TLineStyleFrame::Store(TUIProxy& proxy, const std::wstring&) const {
    static_cast<TLineLook&>(proxy) = Line();
    StoreLabel(proxy);
}

} // namespace LumoLayer
