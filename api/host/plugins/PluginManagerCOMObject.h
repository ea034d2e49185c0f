#pragma once

#include "api/idl/Plugins.h"
#include "api/util/Wrappers.h"

class PluginManagerImpl;

namespace VeskHidden {

/// The initialised plug-ins by their position, from 0.
struct IPluginManagerPriv : VeskCore::IPluginManager {
    static constexpr IID kIid{0xC455B846, 0xF7BF, 0x4969, {0x83, 0x44, 0x04, 0xEB, 0x60, 0xD7, 0x71, 0x52}};
    using Base = IPluginManager;

    virtual HRESULT get_Count(LONG* count) = 0;
    virtual HRESULT get_Item(LONG index, VeskCore::IVeskPlugin** plugin) = 0;
};

} // namespace VeskHidden

/// A view's plug-in manager as one client sees it. Once the view has closed every member answers E_FAIL, before it
/// looks at its arguments.
class PluginManagerCOMObject final : public MultiWrapperCOMBase<PluginManagerImpl, VeskHidden::IPluginManagerPriv> {
public:
    HRESULT get_Plugin(BSTR tag, VeskCore::IVeskPlugin** plugin) override;
    HRESULT get_Count(LONG* count) override;
    HRESULT get_Item(LONG index, VeskCore::IVeskPlugin** plugin) override;
};
