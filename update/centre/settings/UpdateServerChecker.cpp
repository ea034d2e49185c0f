#include "update/centre/settings/UpdateServerChecker.h"

#include "app/view/connection/ConnectionOptionsContext.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "strings/UpdateCentreText.h"
#include "update/engine/ServerChecker.h"
#include "update/http/Requests.h"
#include "update/protocol/ProtocolVersion.h"
#include "update/protocol/SimpleRequests.h"
#include "update/protocol/proxy/ProxyKeeper.h"

using AtlHttpClient::up_server_descr;
using UpdateServerLib::ProtocolVersion;
using VeskUtil::ConnectionOptions;

namespace UpdateHelpers {
namespace {

/// Throws what the request throws.
std::wstring AskForName(ProtocolVersion protocol, const up_server_descr& server, HANDLE stopEvent) {
    if (protocol == ProtocolVersion::Preparing)
        return AnsiToWide(UpdateServerLib::GetServerInfo(server, stopEvent).name);

    UpdateServerLib::Ping(server.url, UpdateServerLib::MakeProxyParams(server.proxy),
                          UpdateServerLib::Curl::StopOnEvent(stopEvent));
    return LoadStringResource(UpdateCentreText::kNamelessServer);
}

std::wstring ExplainRefusal(const up_server_descr& server) {
    if (server.proxy.host.empty())
        throw;
    return LoadStringResource(UpdateCentreText::kNeedsLogin);
}

std::wstring CheckServerByProtocol(ProtocolVersion protocol, const up_server_descr& server, HANDLE stopEvent) try {
    return AskForName(protocol, server, stopEvent);
} catch (const AtlHttpClient::auth_error_exception&) {
    return ExplainRefusal(server);
} catch (const UpdateServerLib::Curl::Error::Authentication&) {
    return ExplainRefusal(server);
}

const std::vector<UpdateUtil::ServerChecker::Check> ServerProtocolChecks{
    std::bind_front(CheckServerByProtocol, ProtocolVersion::PlainFiles),
    std::bind_front(CheckServerByProtocol, ProtocolVersion::Preparing)};

class UpdateServerChecker final : public IUpdateServerChecker {
public:
    UpdateServerChecker(std::wstring address, ConnectionOptions options)
        : m_address(std::move(address)), m_options(std::move(options)) {}

    void Check(Callback callback) override {
        m_connection.disconnect();
        m_checker.reset();
        m_question = std::make_shared<Callback>(std::move(callback));
        m_options.RequestProxyOptions(
            std::make_shared<ConnectionOptionsIdentityWrapper>(std::make_shared<COMClientInternal>()), m_address,
            L"HTTP", [this, question = std::weak_ptr(m_question)](const auto& proxy) {
                if (const auto asked = question.lock())
                    OnProxyOptions(*proxy, *asked);
            });
    }

private:
    void OnProxyOptions(const ConnectionOptions::ProxyOptions& options, const Callback& callback) {
        const up_server_descr server{.url = m_address, .proxy = UpdateUtil::ToProxyParams(options)};
        m_checker = std::make_unique<UpdateUtil::ServerChecker>(server, ServerProtocolChecks);
        m_connection = m_checker->Connect(callback);
        m_checker->Start();
    }

    const std::wstring m_address;
    const ConnectionOptions m_options;
    /// An answer to an earlier question finds it gone.
    std::shared_ptr<Callback> m_question;
    std::unique_ptr<UpdateUtil::ServerChecker> m_checker;
    UpdateUtil::Connection m_connection;
};

} // namespace

std::shared_ptr<IUpdateServerChecker> CreateUpdateServerChecker(const std::wstring& address,
                                                                const ConnectionOptions& options) {
    return std::make_shared<UpdateServerChecker>(address, options);
}

} // namespace UpdateHelpers
