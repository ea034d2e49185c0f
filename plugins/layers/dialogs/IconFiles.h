#pragma once

#include "plugins/layers/document/ObjectValues.h"

namespace LumoLayer {

/// A built-in picture with its name and hot spot.
TIconLook BuiltInIcon(std::size_t number);

/// The same icon, or the pin when it has no picture.
TIconLook IconOrPin(const TIconLook& icon);

/// Puts the picture into the folder, whose path ends with a separator, and gives its name there: another one when
/// objects of this or another city have a different picture of that name. Without a name it isn't kept in a file.
std::wstring SaveIcon(const std::wstring& folder, std::wstring name, const TPicture& picture);

/// What an object's icon is from now on, with its picture in the folder.
TIconLook StoredIcon(const std::wstring& folder, TIconLook icon);

} // namespace LumoLayer
