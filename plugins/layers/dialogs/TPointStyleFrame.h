#pragma once

#include "plugins/layers/dialogs/TStyleFrame.h"
#include "plugins/layers/icons/TIconChooseForm.h"

namespace LumoLayer {

/// Of a point. Its icon is chosen together with its picture in the tree.
class TPointStyleFrame final : public TStyleFrame {
public:
    TPointStyleFrame(HWND parent, std::function<void()> onChange);

    void Load(const TUIProxy& proxy) override;
    void Store(TUIProxy& proxy, const std::wstring& resourceFolder) const override;

    const TIconLook& Icon() const { return m_icon; }
    void TakeChosenIcon(const TIconChooseForm& chooser);

private:
    TIconLook m_icon;
};

} // namespace LumoLayer
