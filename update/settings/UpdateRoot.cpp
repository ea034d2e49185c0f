#include "update/settings/UpdateRoot.h"

#include "stat/files/CommonAppDataDir.h"
#include "update/packages/files/FileHelpers.h"

namespace UpdateUtil {

std::wstring GetUpdateRootDir() {
    const std::wstring root = GetCommonAppDataDir() + kUpdateRootFolder;
    CreateDirectoryRecursive(root);
    return root;
}

std::wstring GetInfolistPath() {
    return GetUpdateRootDir() + L"infolist";
}

} // namespace UpdateUtil
