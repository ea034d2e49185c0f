#pragma once

#include "plugins/lan/TEventHandler.h"
#include "plugins/lan/api/JQMain.h"

namespace LumoLan {

/// The plug-in as the program and other plug-ins see it.
class TLumoLanPlugin : public TJQPlugin {
public:
    explicit TLumoLanPlugin(ComPtr<TEventHandler> handler) : m_handler(std::move(handler)) { Tag = L"LUMOLAN2PLUGIN"; }

protected:
    ~TLumoLanPlugin() override = default;

    IUnknown* FindInterface(const IID& iid) override {
        return iid == IEventHandler::kIid ? m_handler.Get() : TJQPlugin::FindInterface(iid);
    }

private:
    const ComPtr<TEventHandler> m_handler;
};

} // namespace LumoLan
