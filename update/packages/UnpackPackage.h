#pragma once

#include "update/packages/CDeltaFile.h"

// The two ways from a downloaded file to an installer package. Both work in constant memory and write at most the
// signed size. They write to the package's path with kUnfinishedSuffix, check that file, put it on the disk and only
// then rename it. So the package's path holds its former file or the signed one, even after a crash. A sign file names
// no package, so the package itself must be the one of that full name. Any failure throws, and leaves no unfinished
// file.

namespace UpdateServerLib {

constexpr wchar_t kUnfinishedSuffix[] = L".temp";

/// From an ".msiz" file.
void UnpackPackage(const std::wstring& packedPath, const std::wstring& packagePath, const std::string& fullName,
                   const SignFileInfo& sign, const Checkpoint& checkpoint = {});

/// The sign file is that of the new package, and the delta's head must agree with it.
void RestorePackage(const CDeltaFile& delta, const std::wstring& sourcePath, const std::wstring& packagePath,
                    const std::string& fullName, const SignFileInfo& sign, const Checkpoint& checkpoint = {});

} // namespace UpdateServerLib
