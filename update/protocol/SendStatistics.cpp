#include "update/protocol/SendStatistics.h"

#include "stat/files/packing/PackStatistics.h"
#include "update/protocol/SimpleRequests.h"

namespace UpdateUtil {

using namespace UpdateServerLib;

namespace {

class PackageSender final : public Stat::ExtStat::IStatSender {
public:
    explicit PackageSender(const AtlHttpClient::up_server_descr& server) : m_server(server) {}

    bool Send(const std::wstring& name, std::string_view bytes, bool useOldRequest, HANDLE stopEvent) override try {
        if (useOldRequest)
            SendStat(m_server, bytes, stopEvent);
        else
            UploadStat(m_server, StatKind::Usage, name, bytes, stopEvent);
        return true;
    } catch (const std::exception&) {
        m_hasFailed = true;
        return false;
    }

    bool HasFailed() const { return m_hasFailed; }

private:
    const AtlHttpClient::up_server_descr& m_server;
    bool m_hasFailed = false;
};

} // namespace

bool SendStatistics(const AtlHttpClient::up_server_descr& server, ProtocolVersion protocol, HANDLE stopEvent) {
    PackageSender sender(server);
    Stat::ExtStat::PackStatistics(sender, {}, stopEvent, protocol == ProtocolVersion::PlainFiles);
    return !sender.HasFailed();
}

} // namespace UpdateUtil
