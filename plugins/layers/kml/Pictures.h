#pragma once

#include <string>
#include <string_view>

namespace LumoLayer {

/// Where bytes can lie in the folder, which ends with a separator: under that name, or one that begins with a number
/// when something else has it.
struct PicturePlace {
    std::wstring name;
    bool isTaken = false; ///< by these very bytes
};
PicturePlace FindPlace(const std::wstring& folder, const std::wstring& name, std::string_view bytes);

/// Whether a file of that name can be an icon.
bool IsPictureName(const std::wstring& path);

/// Whether it is a PNG, JPEG, GIF, BMP or icon file, as its first bytes tell.
bool IsPicture(std::string_view file);

/// Puts the file's bytes at the other path, over an older file.
bool CopyContent(const std::wstring& from, const std::wstring& to);

/// The same for a picture. Any other file is refused.
bool CopyPicture(const std::wstring& from, const std::wstring& to);

} // namespace LumoLayer
