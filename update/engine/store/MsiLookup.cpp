#include "update/engine/store/MsiLookup.h"

#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "update/engine/StorePaths.h"
#include "update/packages/files/FileHelpers.h"

#include <algorithm>

namespace UpdateUtil::MsiLookup {

using EnumFiles::EnumSubFiles;
using EnumFiles::Kind;
using UpdateServerLib::V3::PackageParsedName;

namespace {

/// The paths of all files that match, those of a folder before those of its sub-folders.
void ListTree(const std::wstring& folder, const std::wstring& pattern, std::vector<std::wstring>& paths) {
    for (const WIN32_FIND_DATAW& file : EnumSubFiles(folder + pattern, Kind::Files))
        paths.push_back(folder + file.cFileName);
    for (const WIN32_FIND_DATAW& inner : EnumSubFiles(folder + L'*', Kind::Folders))
        ListTree(folder + inner.cFileName + L'/', pattern, paths);
}

} // namespace

bool FindFileInTree(const std::wstring& folder, const std::string& fileName, std::wstring& path) {
    std::vector<std::wstring> paths;
    ListTree(folder, AnsiToWide(fileName), paths);
    if (paths.empty())
        return false;
    path = paths.front();
    return true;
}

std::wstring FindMsiPath(const std::string& fullName) {
    std::wstring path;
    FindFileInTree(GetInstallDir(), fullName + WideToAnsi(kMsiSuffix), path);
    return path;
}

void CollectPackageMsi(const std::string& name, std::vector<PackageParsedName>& found) {
    std::vector<std::wstring> paths;
    ListTree(GetInstallDir(), AnsiToWide(name) + L'*' + kMsiSuffix, paths);
    for (const std::wstring& path : paths)
        try {
            if (const PackageParsedName package(GetFileNameFromPath(WideToAnsi(path))); package.name == name)
                found.push_back(package);
        } catch (const Tesvil::exception& error) {
            VeskLog::Log<VeskLog::ERROR>(L"MsiLookup") << L"Passing over " << path << L": " << error.what();
        }
}

bool FindNewestMsi(const std::string& name, PackageParsedName& newest) {
    std::vector<PackageParsedName> found;
    CollectPackageMsi(name, found);
    if (found.empty())
        return false;
    newest = *std::ranges::max_element(found, {}, &PackageParsedName::version);
    return true;
}

} // namespace UpdateUtil::MsiLookup
