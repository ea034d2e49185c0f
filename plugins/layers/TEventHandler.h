#pragma once

#include "plugins/layers/LumoLayer.h"
#include "plugins/layers/api/JQClasses.h"

namespace LumoLayer {

/// Through this object other programs hand a file to the plug-in.
class TEventHandler final : public Object<IEventHandler> {
public:
    HRESULT MergeFile(BSTR bsName) override {
        const auto merge = OnMergeFile;
        return merge ? ApiCall([&] { merge(std::wstring(BstrView(bsName))); }) : E_FAIL;
    }

    /// Empty once the plug-in has ended.
    std::function<void(const std::wstring&)> OnMergeFile;
};

} // namespace LumoLayer
