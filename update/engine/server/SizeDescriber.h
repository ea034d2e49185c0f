#pragma once

#include "update/engine/InfoFilesSnapshot.h"
#include "update/engine/server/ServerConnection.h"

namespace UpdateUtil {

/// Asks a server of plain files for sizes. A package comes as a delta when the server has one from the kept package,
/// and that one is intact, unless only whole packages are wanted.
class SizeDescriber {
public:
    SizeDescriber(const InfoFilesSnapshot& catalog, ServerConnection& connection, const FileServerRequests& requests,
                  bool takesDeltas, HANDLE stopEvent)
        : m_catalog(catalog), m_connection(connection), m_requests(requests), m_takesDeltas(takesDeltas),
          m_stopEvent(stopEvent) {}

    /// A name that is not safe in a file's name is logged and left out. Throws ServerFailedException when the server
    /// answers for none, or has fallen silent: that is waited for once, and not at all when another server answers.
    std::vector<UpdateServerLib::prepare_packet_descr> Describe(const std::vector<std::string>& fullNames);

private:
    std::optional<UpdateServerLib::prepare_packet_descr> DescribeDelta(const std::string& fullName) const;
    bool IsIntact(const UpdateServerLib::V3::PackageParsedName& kept) const;
    /// Nothing when the server does not answer.
    std::optional<UpdateServerLib::prepare_packet_descr> DescribeWhole(const std::string& fullName);
    std::optional<std::uint32_t> AskSize(const FileServerRequests::File& file);
    std::optional<std::uint32_t> AskSilentServer(const FileServerRequests::File& file);

    const InfoFilesSnapshot& m_catalog;
    ServerConnection& m_connection;
    const FileServerRequests& m_requests;
    const bool m_takesDeltas;
    const HANDLE m_stopEvent;
    /// For the last file.
    bool m_wasSilent = false;
};

/// Whether both are dates, DD.MM.YYYY, and the second is 1 to 100 days later, with 30 days to each month. A server
/// keeps deltas for no others.
bool AreDatesClose(const UpdateServerLib::V3::PackageVersion& older, const UpdateServerLib::V3::PackageVersion& newer);

} // namespace UpdateUtil
