#pragma once

#include "update/protocol/Downloads.h"
#include "update/protocol/ListRequests.h"
#include "update/protocol/RequestExecutor.h"

namespace UpdateUtil {

/// The requests of the older protocol, each run by the executor and failing as it does: the download as one for a file.
/// No list may be empty.
class ServerRequests {
public:
    template <class Entry>
    using SharedList = std::shared_ptr<std::vector<Entry>>;

    ServerRequests(const RequestExecutor& executor, const IRequestContext& context)
        : m_executor(executor), m_context(context) {}

    /// Each try goes on where the one before has stopped.
    void DownloadFile(const std::string& fileName, const UpdateServerLib::DownloadTarget& target,
                      HANDLE stopEvent) const;

    /// As SendStatistics.
    bool UploadStatistics(HANDLE stopEvent) const;

    std::vector<std::string> RequestInfolist(HANDLE stopEvent) const;

    /// Stores the packages' descriptions in the folder. Returns the names of those that the publisher has not signed.
    std::set<std::string> RequestFilteredInfoList(const std::vector<std::string>& names, const std::wstring& folder,
                                                  HANDLE stopEvent) const;

    /// These two never give null. That there are no deltas is held against nobody.
    SharedList<UpdateServerLib::delta_packet_descr>
    QueryDeltaList(const std::vector<UpdateServerLib::packet_to_query_descr>& packages, HANDLE stopEvent) const;
    SharedList<UpdateServerLib::prepare_packet_descr>
    PreparePackages(const std::vector<UpdateServerLib::packet_to_prepare_descr>& packages, HANDLE stopEvent) const;

private:
    const RequestExecutor& m_executor;
    const IRequestContext& m_context;
};

} // namespace UpdateUtil
