#pragma once

#include "update/packages/files/Checkpoint.h"

#include <cstdint>
#include <string>

namespace UpdateServerLib {

/// Decompresses the gzip stream that begins at the offset of the source, in constant memory; what follows the stream is
/// not read. Throws when it is damaged, cut off or gives more than the largest size. A part of the target may stay
/// then.
void GunzipFile(const std::wstring& sourcePath, const std::wstring& targetPath, std::uint32_t largestSize,
                const Checkpoint& checkpoint = {}, std::uint32_t sourceOffset = 0);

} // namespace UpdateServerLib
