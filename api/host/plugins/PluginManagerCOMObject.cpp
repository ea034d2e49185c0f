#include "api/host/plugins/PluginManagerCOMObject.h"

#include "api/host/PluginManagerImpl.h"
#include "api/host/plugins/PluginShell.h"
#include "api/util/ApiCall.h"

using namespace VeskCore;

HRESULT PluginManagerCOMObject::get_Plugin(BSTR tag, IVeskPlugin** plugin) {
    if (!IsAttached())
        return E_FAIL;
    return ApiResult(plugin, [&] {
        const auto shell = FindPluginShellByTag(GetContent().GetLoadedPlugins(), RequireText(tag));
        return FalseIfNull(shell ? shell->GetPlugin() : nullptr);
    });
}

HRESULT PluginManagerCOMObject::get_Count(LONG* count) {
    if (!IsAttached())
        return E_FAIL;
    return ApiResult(count, [&] { return GetContent().GetLoadedPlugins().size(); });
}

HRESULT PluginManagerCOMObject::get_Item(LONG index, IVeskPlugin** plugin) {
    if (!IsAttached())
        return E_FAIL;
    return ApiResult(plugin, [&] {
        const PluginShells& loaded = GetContent().GetLoadedPlugins();
        RequireArgument(index >= 0 && index < std::ssize(loaded));
        return loaded[index]->GetPlugin();
    });
}
