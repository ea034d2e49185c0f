#pragma once

#include "plugins/lan/api/JQMain.h"
#include "plugins/lan/files/Records.h"

#include <memory>

namespace LumoLan {

/// What the plug-in does for one open city: from a network file it makes a directory, and what the map shows of it.
class TDM : public std::enable_shared_from_this<TDM> {
public:
    /// The object for the program, which keeps this one.
    ComPtr<IUnknown> CreatePlugin();

private:
    struct Parts;

    void PluginInitialize(VeskCore::IBaseViewThread* view);
    void PluginDone();
    /// Until the city closes; no file is written. False when the document is none of a network, or the city isn't open.
    bool ShowCardFromFile(const std::wstring& fileName);

    /// From start to stop.
    std::shared_ptr<Parts> m_parts;
};

} // namespace LumoLan
