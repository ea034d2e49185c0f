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
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

    void Fill();
    void Store();
    /// Says what is wrong with the choice, or what can't come of it.
    bool AcceptsProxy();
    void EnableServer();

    TRegRecord* m_settings = nullptr;
    std::function<void(HWND)> m_saveBackup;
    std::function<void(HWND)> m_restoreBackup;
};

} // namespace LumoLayer
