#pragma once

#include "plugins/layers/forms/Form.h"
#include "plugins/layers/http/ProxySettings.h"

namespace LumoLayer {

/// The plug-in's settings: the way to the web, and the backup of the layers.
class TOptionForm : public Form {
public:
    /// Shows the settings and changes them. The other two get the dialog as the owner of what they show.
    void Run(HWND owner, TRegRecord& settings, std::function<void(HWND)> saveBackup,
             std::function<void(HWND)> restoreBackup);

private:
    void OnCommand(int id, int event) override;
};

} // namespace LumoLayer
