#include "app/view/BaseViewThreadContext.h"
#include "app/view/connection/ConnectionOptionsContext.h"
#include "app/view/connection/VeskProxyOptionsCom.h"
#include "core/Exceptions.h"
#include "map/ui/actions/MapObjectInfoActionsImpl.h"

void MapObjectInfoActions::RequestProxyOptions(std::shared_ptr<ICOMClientIdentity> client, const std::wstring& address,
                                               const std::wstring& protocol,
                                               std::function<void(VeskCore::IVeskProxyOptions*)> callback) {
    const VeskUtil::ConnectionOptions* options = m_impl->context.GetConnectionOptions();
    if (!options)
        throw Tesvil::exception("connection options are absent");

    options->RequestProxyOptions(std::make_shared<ConnectionOptionsIdentityWrapper>(std::move(client)), address,
                                 protocol, [callback = std::move(callback)](auto proxy) {
                                     callback(MakeObject<VeskUtil::VeskProxyOptionsCom>(std::move(proxy)).Get());
                                 });
}
