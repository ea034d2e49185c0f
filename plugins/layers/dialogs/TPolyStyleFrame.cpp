#include "plugins/layers/dialogs/TPolyStyleFrame.h"

namespace LumoLayer {

TPolyStyleFrame::TPolyStyleFrame(HWND parent, std::function<void()> onChange) : TStyleFrame(std::move(onChange)) {
    CreateGroups({LineGroup(L"Контур", kTop), FillGroup(kTop + kStep), LabelGroup(kTop + 2 * kStep)}, parent);
}

void TPolyStyleFrame::Load(const TUIProxy& proxy) {
    ShowLine(proxy);
    ShowFill(proxy);
    LoadLabel(proxy);
    Changed();
}

void TPolyStyleFrame::Store(TUIProxy& proxy, const std::wstring&) const {
    static_cast<TLineLook&>(proxy) = Line();
    static_cast<TFillLook&>(proxy) = Fill();
    StoreLabel(proxy);
}

} // namespace LumoLayer
