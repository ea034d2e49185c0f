#pragma once

#include "plugins/layers/TEventHandler.h"
#include "plugins/layers/api/JQCommands.h"
#include "plugins/layers/api/JQMain.h"

namespace LumoLayer {

/// The plug-in's work for one open city: the page of layers, a command in the map's menu, and the object through which
/// others hand it files.
class TDM : public std::enable_shared_from_this<TDM> {
public:
    ~TDM();

    /// The object for the program, which keeps this one.
    ComPtr<IUnknown> CreatePlugin();

private:
    struct Parts;

    void PluginInitialize(VeskCore::IBaseViewThread* thread);
    void PluginTerminate();
    void PluginOptionDialog();
    static ComPtr<IUnknown> PluginGetPageControl(Parts& parts);

    /// From start to stop. Hold them while messages may be handled.
    std::shared_ptr<Parts> m_parts;
};

} // namespace LumoLayer
