#include "update/protocol/SendStatistics.h"

#include "stat/files/packing/PackStatistics.h"
#include "update/http/Requests.h"
#include "update/protocol/SimpleRequests.h"

#include <set>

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
        return Note(Answer::Taken);
    } catch (const AtlHttpClient::no_answer_exception&) {
        return Note(Answer::Silence);
    } catch (const AtlHttpClient::auth_error_exception&) {
        return Note(Answer::Silence); // the proxy lets nothing through to the server
    } catch (const std::exception&) {
        return Note(Answer::Refused);
    }

    bool HasSucceeded() const {
        return !m_answers.contains(Answer::Silence) && (m_answers.empty() || m_answers.contains(Answer::Taken));
    }

private:
    Answer Note(Answer answer) {
        m_answers.insert(answer);
        return answer;
    }

    const AtlHttpClient::up_server_descr& m_server;
    std::set<Answer> m_answers;
};

} // namespace

bool SendStatistics(const AtlHttpClient::up_server_descr& server, ProtocolVersion protocol, HANDLE stopEvent) {
    PackageSender sender(server);
    Stat::ExtStat::PackStatistics(sender, {}, stopEvent, protocol == ProtocolVersion::PlainFiles);
    return sender.HasSucceeded();
}

} // namespace UpdateUtil
