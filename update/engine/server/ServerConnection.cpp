#include "update/engine/server/ServerConnection.h"

#include "core/Exceptions.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "update/engine/StorePaths.h"
#include "update/engine/catalog/PackagesCatalog.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/server/PrepareDescriber.h"
#include "update/engine/server/SizeDescriber.h"
#include "update/engine/store/InfoFiles.h"
#include "update/http/Requests.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {

using namespace UpdateServerLib;
using V3::PackageFileType;
using V3::PackageParsedName;

ServerConnection::ServerConnection(UpdateUtilContextInternal& context)
    : m_context(context), m_holder(context), m_executor(context, m_holder), m_preparingServer(m_executor, context),
      m_fileServer(m_executor) {}

bool ServerConnection::SelectsPreparingServer(HANDLE stopEvent) {
    const ProtocolVersion kind = m_holder.SelectServer(stopEvent);
    if (kind == ProtocolVersion::Unknown)
        throw Tesvil::exception("Протокол не инициализирован");

    m_kind = kind;
    return kind == ProtocolVersion::Preparing;
}

bool ServerConnection::HasServer(HANDLE stopEvent) try {
    if (HasNoServers()) {
        ClearServerLists();
        SelectsPreparingServer(stopEvent);
    }
    return true;
} catch (const InterruptedException&) {
    throw;
} catch (const std::exception&) {
    return false;
}

std::vector<std::string> ServerConnection::GetServerPackageNames(HANDLE stopEvent) {
    return SelectsPreparingServer(stopEvent) ? m_preparingServer.RequestInfolist(stopEvent)
                                             : m_fileServer.RequestInfolist(stopEvent);
}

ServerConnection::InfoFilesUpdate ServerConnection::UpdateInfoFiles(const std::vector<std::string>& fullNames,
                                                                    HANDLE stopEvent) {
    if (SelectsPreparingServer(stopEvent))
        return {.refused = m_preparingServer.RequestFilteredInfoList(fullNames, GetInfoDir(), stopEvent)};

    const DWORD start = GetTickCount();
    InfoFilesUpdate update;
    bool hasLastCome = true;
    for (const std::string& fullName : fullNames) {
        const bool hasCome = DownloadInfoFile(fullName, update.refused, stopEvent);
        if ((!hasCome && !hasLastCome) || GetTickCount() - start > kPatience) {
            ResetCurrentServer(/*hasFailed*/ true);
            throw ServerFailedException("the server does not describe its packages");
        }
        update.haveAllCome &= hasCome;
        hasLastCome = hasCome;
    }
    return update;
}

bool ServerConnection::DownloadInfoFile(const std::string& fullName, std::set<std::string>& refused,
                                        HANDLE stopEvent) try {
    const std::wstring path = GetInfoDir() + AnsiToWide(fullName) + kInfoSuffix;
    DeleteFileW(path.c_str());
    SilentScopedDeleteFiles incomplete;
    incomplete.Add(path);

    m_fileServer.DownloadFile({PackageParsedName(fullName), PackageFileType::Info},
                              {.path = path, .isDispensable = true}, stopEvent);
    incomplete.Dismiss();
    if (DeleteInfoFileIfBad(path, m_context))
        refused.insert(fullName);
    return true;
} catch (const AtlHttpClient::not_found_exception&) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"ServerConnection") << "The server does not describe " << fullName;
    return true;
} catch (...) {
    RethrowUnlessServersFault();
    return false;
}

ServerConnection::Descriptions ServerConnection::DescribePackages(const std::vector<std::string>& fullNames,
                                                                  bool takesDeltas, HANDLE stopEvent) {
    if (fullNames.empty())
        return {};
    const auto snapshot = m_context.GetPackagesCatalog()->GetSnapshot();
    return AskAnyServer([&] {
        return SelectsPreparingServer(stopEvent)
                   ? PrepareDescriber(*snapshot, m_preparingServer, takesDeltas, stopEvent).Describe(fullNames)
                   : SizeDescriber(*snapshot, *this, m_fileServer, takesDeltas, stopEvent).Describe(fullNames);
    });
}

void ServerConnection::DownloadFile(const V3::PackageDownloadInfo& file, const DownloadTarget& target,
                                    HANDLE stopEvent) {
    if (SelectsPreparingServer(stopEvent))
        m_preparingServer.DownloadFile(WideToAnsi(MakePackageFileName(file)), target, stopEvent);
    else
        m_fileServer.DownloadFile(file, target, stopEvent);
}

SignFileInfo ServerConnection::DownloadSignFile(const PackageParsedName& package, bool isDispensable,
                                                HANDLE stopEvent) {
    const std::wstring path = GetSignFilePath(package);
    DeleteFileW(path.c_str());
    SilentScopedDeleteFiles unchecked;
    unchecked.Add(path);

    DownloadFile({PackageParsedName(MakePackageBaseName(package)), PackageFileType::Sign},
                 {.path = path, .isDispensable = isDispensable}, stopEvent);
    SignFileInfo sign = SignFileInfo::Load(path, m_context.GetPublicKeyText());
    unchecked.Dismiss();
    return sign;
}

bool ServerConnection::UploadStatistics(HANDLE stopEvent) {
    return SelectsPreparingServer(stopEvent) ? m_preparingServer.UploadStatistics(stopEvent)
                                             : m_fileServer.UploadStatistics(stopEvent);
}

} // namespace UpdateUtil
