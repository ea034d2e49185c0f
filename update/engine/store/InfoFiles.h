#pragma once

#include "update/engine/InfoFilesSnapshot.h"
#include "update/protocol/IRequestContext.h"

namespace UpdateUtil {

struct InfoFolder {
    /// Hidden packages too, and every version.
    std::vector<UpdateServerLib::V3::InfoFile> files;
    /// The paths of those that are unreadable, badly signed or malformed, or whose name is not safe. They are logged.
    std::vector<std::wstring> badFiles;
};

InfoFolder ReadInfoFolder(const IRequestContext& context);

/// For a description that has just come, so that a server cannot fill the disk with what nobody has signed. True when
/// it was bad.
bool DeleteInfoFileIfBad(const std::wstring& path, const IRequestContext& context);

/// What is on offer: of each package that is not hidden, the description of the highest version.
std::shared_ptr<const InfoFileMap> CollectInfoFiles(const IRequestContext& context);

} // namespace UpdateUtil
