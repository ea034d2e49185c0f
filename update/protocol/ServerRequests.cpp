#include "update/protocol/ServerRequests.h"

#include "update/protocol/SendStatistics.h"
#include "update/protocol/SimpleRequests.h"

namespace UpdateUtil {

using namespace UpdateServerLib;
using Server = AtlHttpClient::up_server_descr;

void ServerRequests::DownloadFile(const std::string& fileName, const DownloadTarget& target, HANDLE stopEvent) const {
    m_executor.ExecuteForFile(
        [&](const Server& server) { UpdateServerLib::DownloadFile(server, fileName, target, stopEvent); }, stopEvent,
        &target);
}

bool ServerRequests::UploadStatistics(HANDLE stopEvent) const {
    return SendStatistics(m_executor.GetCurrentServer(stopEvent), ProtocolVersion::Preparing, stopEvent);
}

std::vector<std::string> ServerRequests::RequestInfolist(HANDLE stopEvent) const {
    std::vector<std::string> names;
    m_executor.Execute([&](const Server& server) { names = UpdateServerLib::RequestInfolist(server, stopEvent); },
                       stopEvent);
    return names;
}

std::set<std::string> ServerRequests::RequestFilteredInfoList(const std::vector<std::string>& names,
                                                              const std::wstring& folder, HANDLE stopEvent) const {
    const std::string& key = m_context.GetPublicKeyText();
    std::set<std::string> refused;
    m_executor.Execute(
        [&](const Server& server) { GetFilteredInfoList(server, names, key, folder, stopEvent, &refused); }, stopEvent);
    return refused;
}

ServerRequests::SharedList<delta_packet_descr>
ServerRequests::QueryDeltaList(const std::vector<packet_to_query_descr>& packages, HANDLE stopEvent) const {
    const auto deltas = std::make_shared<std::vector<delta_packet_descr>>();
    m_executor.ExecuteDispensable(
        [&](const Server& server) { *deltas = UpdateServerLib::QueryDeltaList(server, packages, stopEvent); },
        stopEvent);
    return deltas;
}

ServerRequests::SharedList<prepare_packet_descr>
ServerRequests::PreparePackages(const std::vector<packet_to_prepare_descr>& packages, HANDLE stopEvent) const {
    const auto states = std::make_shared<std::vector<prepare_packet_descr>>();
    m_executor.Execute(
        [&](const Server& server) { *states = UpdateServerLib::PreparePackages(server, packages, stopEvent); },
        stopEvent);
    return states;
}

} // namespace UpdateUtil
