#include "update/protocol/SendStatistics.h"

#include "stat/files/packing/PackStatistics.h"
#include "update/http/Requests.h"
#include "update/protocol/SimpleRequests.h"

namespace UpdateUtil {

using namespace UpdateServerLib;

namespace {

class PackageSender final : public Stat::ExtStat::IStatSender {
public:
    explicit PackageSender(const AtlHttpClient::up_server_descr& server) : m_server(server) {}

    Answer Send(const std::wstring& name, std::string_view bytes, bool useOldRequest, HANDLE stopEvent) override try {
        if (useOldRequest)
            SendStat(m_server, bytes, stopEvent);
        else
            UploadStat(m_server, StatKind::Usage, name, bytes, stopEvent);
        return Answer::Taken;
    } catch (const AtlHttpClient::no_answer_exception&) {
        return NoteSilence();
    } catch (const AtlHttpClient::auth_error_exception&) {
        return NoteSilence(); // the proxy lets nothing through to the server
    } catch (const std::exception&) {
        return Answer::Refused;
    }

    bool WasServerSilent() const { return m_wasServerSilent; }

private:
    Answer NoteSilence() {
        m_wasServerSilent = true;
        return Answer::Silence;
    }

    const AtlHttpClient::up_server_descr& m_server;
    bool m_wasServerSilent = false;
};

} // namespace

bool SendStatistics(const AtlHttpClient::up_server_descr& server, ProtocolVersion protocol, HANDLE stopEvent) {
    PackageSender sender(server);
    Stat::ExtStat::PackStatistics(sender, {}, stopEvent, protocol == ProtocolVersion::PlainFiles);
    return !sender.WasServerSilent();
}

} // namespace UpdateUtil
