#include "update/packages/PackageMark.h"

#include "platform/files/Paths.h"
#include "update/packages/InfoFile.h"
#include "update/packages/PackageArchive.h"
#include "update/packages/PublicKey.h"

namespace UpdateServerLib {

bool HoldsPackage(const std::wstring& path, const std::string& fullName) try {
    const PackageArchive package(Platform::NativePath(path));
    return V3::InfoFile(package.GetMark(), PackagePublicKey(), /*lenient*/ true).GetPackage().fullName == fullName;
} catch (const std::exception&) {
    return false;
}

} // namespace UpdateServerLib
