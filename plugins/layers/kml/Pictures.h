#pragma once

#include <string>

namespace LumoLayer {

/// Puts the file's bytes at the other path, over an older file.
bool CopyContent(const std::wstring& from, const std::wstring& to);

/// The same for a PNG, JPEG, GIF, BMP or icon file, as its first bytes tell; any other is refused.
bool CopyPicture(const std::wstring& from, const std::wstring& to);

} // namespace LumoLayer
