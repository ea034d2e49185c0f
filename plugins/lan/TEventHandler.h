#pragma once

#include "plugins/lan/LumoLan.h"
#include "plugins/lan/api/JQCommon.h"

namespace LumoLan {

/// Through this object other programs and plug-ins call the plug-in.
class TEventHandler final : public Object<IEventHandler> {
public:
    HRESULT ShowCardByOneCardFile(BSTR fileName) override {
        return ApiCall([&] {
            const bool handled = Answer<bool>(OnShowCardByOneCardFile, std::wstring(BstrView(fileName)));
            return handled ? S_OK : E_INVALIDARG;
        });
    }

    std::function<void(const std::wstring& /*fileName*/, bool& /*handled*/)> OnShowCardByOneCardFile;
};

} // namespace LumoLan
