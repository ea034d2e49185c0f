#pragma once

#include "update/engine/InfoFilesSnapshot.h"
#include "update/protocol/ServerRequests.h"

namespace UpdateUtil {

/// Has a server of the older protocol prepare packages, as deltas where it has some for the kept ones, unless only
/// whole packages are wanted.
class PrepareDescriber {
public:
    PrepareDescriber(const InfoFilesSnapshot& catalog, const ServerRequests& requests, bool takesDeltas,
                     HANDLE stopEvent)
        : m_catalog(catalog), m_requests(requests), m_takesDeltas(takesDeltas), m_stopEvent(stopEvent) {}

    /// Asks for the versions that the catalogue has, and leaves out the packages that it lacks.
    std::vector<UpdateServerLib::prepare_packet_descr> Describe(const std::vector<std::string>& fullNames) const;

private:
    using Wishes = std::vector<UpdateServerLib::packet_to_prepare_descr>;

    Wishes MakeWishes(const std::vector<std::string>& fullNames) const;
    void NameDeltaSources(Wishes& wishes) const;
    /// None when the server does not tell.
    std::vector<UpdateServerLib::delta_packet_descr>
    QueryDeltas(const std::vector<UpdateServerLib::packet_to_query_descr>& queries) const;

    const InfoFilesSnapshot& m_catalog;
    const ServerRequests& m_requests;
    const bool m_takesDeltas;
    const HANDLE m_stopEvent;
};

} // namespace UpdateUtil
