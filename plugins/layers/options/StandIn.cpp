#include "plugins/layers/options/TOptionForm.h"
#include "plugins/layers/options/UserProxySettings.h"

namespace LumoLayer {

void TOptionForm::Run(HWND, TRegRecord&, std::function<void(HWND)>, std::function<void(HWND)>) {}
void TOptionForm::OnCommand(int, int) {}
TRegRecord LoadProxySettings() {
    return {};
}
void SaveProxySettings(const TRegRecord&) {}
ProxyAccess UserProxyAccess() {
    return {};
}

} // namespace LumoLayer
