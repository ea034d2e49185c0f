#pragma once

#include "platform/sync/Clock.h"
#include "update/engine/server/FileServerRequests.h"
#include "update/packages/SignFileInfo.h"
#include "update/protocol/CurrentServerHolder.h"
#include "update/protocol/ServerRequests.h"

#include <atomic>

namespace UpdateUtil {

class UpdateUtilContextInternal;

/// What the engine asks of a server, whichever protocol that speaks. Workers share it. All that takes a stop event
/// first chooses a server if there is none, and throws as CurrentServerHolder and RequestExecutor do.
class ServerConnection {
public:
    using Descriptions = std::vector<UpdateServerLib::prepare_packet_descr>;

    explicit ServerConnection(UpdateUtilContextInternal& context);

    /// Of the server that was chosen last.
    UpdateServerLib::ProtocolVersion GetProtocolKind() const { return m_kind; }

    /// The next request chooses anew; a server that has failed is left out for a while.
    void ResetCurrentServer(bool hasFailed) { m_holder.MarkCurrentServerFailed(hasFailed); }
    /// As CurrentServerHolder.
    bool LeaveForAnother(HANDLE stopEvent) { return m_holder.LeaveForAnother(stopEvent); }
    void ClearServerLists() { m_holder.ClearServerLists(); }
    bool HasNoServers() const { return m_holder.HasNoServers(); }
    /// Whether there is one for the next request. When all have failed, any that answers now is forgiven.
    bool HasServer(HANDLE stopEvent);

    /// Asks until a server has answered, none is left, or it has taken too long; throws as the question does.
    template <class Question>
    auto AskAnyServer(const Question& question) {
        for (const DWORD start = GetTickCount();;) {
            try {
                return question();
            } catch (const ServerFailedException&) {
                if (HasNoServers() || GetTickCount() - start > kPatience)
                    throw;
            }
        }
    }

    /// Their full names.
    std::vector<std::string> GetServerPackageNames(HANDLE stopEvent);
    struct InfoFilesUpdate {
        bool haveAllCome = true; ///< Otherwise they should be asked for again.
        /// The full names of those that the publisher has not signed.
        std::set<std::string> refused;
    };

    /// Stores the descriptions of these packages. One that is missing or damaged, or does not come, costs only its own
    /// package. When the server fails altogether, those that have come stay.
    InfoFilesUpdate UpdateInfoFiles(const std::vector<std::string>& fullNames, HANDLE stopEvent);

    /// How each package would come, from any server: whole or as a delta, and in what size.
    Descriptions DescribePackages(const std::vector<std::string>& fullNames, bool takesDeltas, HANDLE stopEvent);

    void DownloadFile(const UpdateServerLib::V3::PackageDownloadInfo& file,
                      const UpdateServerLib::DownloadTarget& target, HANDLE stopEvent);
    /// Replaces the one in the store. Throws also when it is badly signed, and after any failure there is none.
    UpdateServerLib::SignFileInfo DownloadSignFile(const UpdateServerLib::V3::PackageParsedName& package,
                                                   bool isDispensable, HANDLE stopEvent);

    /// As SendStatistics.
    bool UploadStatistics(HANDLE stopEvent);

private:
    /// For all descriptions of one server, and for all servers that have failed. The next check goes on from there.
    static constexpr DWORD kPatience = 600'000;

    /// Chooses the server, and tells whether it speaks the older protocol.
    bool SelectsPreparingServer(HANDLE stopEvent);
    /// Notes a bad signature. True also when the server lacks the description.
    bool DownloadInfoFile(const std::string& fullName, std::set<std::string>& refused, HANDLE stopEvent);

    UpdateUtilContextInternal& m_context;
    std::atomic<UpdateServerLib::ProtocolVersion> m_kind = UpdateServerLib::ProtocolVersion::Unknown;
    CurrentServerHolder m_holder;
    const RequestExecutor m_executor;
    const ServerRequests m_preparingServer;
    const FileServerRequests m_fileServer;
};

} // namespace UpdateUtil
