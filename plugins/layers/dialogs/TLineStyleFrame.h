#pragma once

#include "plugins/layers/dialogs/TStyleFrame.h"

namespace LumoLayer {

class TLineStyleFrame final : public TStyleFrame {
public:
    TLineStyleFrame(HWND parent, std::function<void()> onChange);

    void Load(const TUIProxy& proxy) override;
    void Store(TUIProxy& proxy, const std::wstring& resourceFolder) const override;
};

} // namespace LumoLayer
