#pragma once

#include "core/text/Conversion.h"
#include "testing/UpdateServer.h"
#include "update/engine/StorePaths.h"
#include "update/settings/ServerList.h"
#include "update/settings/UpdateSettings.h"

#include <set>

// The package store of a test, its settings, and the sample packages. All is inline, so that the folders above can use
// it too.

namespace Testing {

inline const std::string kFirstIssue = "Olkhovets-01.12.2011";
inline const std::string kSecondIssue = "Olkhovets-02.01.2012";
inline const std::string kThirdIssue = "Olkhovets-03.02.2012";

inline std::filesystem::path InFolder(const std::wstring& folder, const std::string& name = "") {
    return WideToAnsi(folder) + name;
}

inline std::filesystem::path TempFile(const std::string& name) {
    return InFolder(UpdateUtil::GetTempDir(), name);
}

inline std::set<std::string> FilesIn(const std::wstring& folder) {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(InFolder(folder)))
        names.insert(entry.path().filename());
    return names;
}

/// From now on only this server is asked, and only when the test wants that.
inline void UseServer(const std::wstring& url) {
    UpdateUtil::RegistryHelper::SetAutoCheck(false);
    UpdateUtil::RegistryHelper::SetUseDefaultServers(false);
    UpdateUtil::RegistryHelper::WriteCustomServers(std::make_shared<std::vector<std::wstring>>(1, url));
}

inline void ClearStore() {
    std::filesystem::remove_all(InFolder(UpdateUtil::GetUpdateRootDir()));
}

/// A file that the maker has written, such as "kept/Walks-1.0.msi".
inline std::filesystem::path SampleFile(const std::string& relative) {
    return UpdateServer::SampleTree(3) / relative;
}

/// Leaves in the store what the installer would.
inline void InstallSample(const std::string& fullName) {
    copy_file(SampleFile("kept/" + fullName + ".msi"), InFolder(UpdateUtil::GetInstallDir(), fullName + ".msi"));
    copy_file(SampleFile("download/" + fullName + ".info"),
              InFolder(UpdateUtil::GetInstalledDir(), fullName + ".mark"));
}

/// "NAME" or "NAME bytes=N-" for each file with that ending that has been asked for since the last call.
inline std::vector<std::string> TakeDownloads(UpdateServer& server, std::string_view ending = "") {
    std::vector<std::string> downloads;
    for (const UpdateServer::Request& request : server.TakeRequests())
        if (request.method == "GET" && request.target.starts_with("/ver3/download/") &&
            request.target.ends_with(ending))
            downloads.push_back(request.target.substr(request.target.rfind('/') + 1) +
                                (request.range.empty() ? "" : ' ' + request.range));
    return downloads;
}

} // namespace Testing
