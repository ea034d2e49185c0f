#pragma once

#include "plugins/shared/saving/UserFiles.h"

// Which files hold a city's layers. Folders end with a separator.

namespace LumoLayer {

/// The user's folder of that name among those that Vesk keeps for him. Throws std::runtime_error for a user without a
/// home.
std::wstring UserFolderOf(std::wstring_view name);

/// The file of layers in the folder that a city, or a city file, gives its name.
std::wstring FileNamedLike(const std::wstring& name, const std::wstring& folder);

/// Where the layers lie that a city file of that name (without extension) uses.
UserFile::Places LayerPlaces(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName);

/// For a city without layers: those of another city file, in which buildings may have other numbers. Empty when there
/// are none.
std::wstring FindRelatedLayers(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName);

/// The paths of the files with that extension (".kml"), by their names.
std::vector<std::wstring> FilesWithExtension(const std::wstring& folder, std::wstring_view extension);

/// For which city the KML or KMZ file says it was made; empty when it names none near its start, where ours do, or
/// can't be read.
std::wstring CityOfFile(const std::wstring& path);

/// Whether the KML file says that it was made for the city.
bool IsMadeForCity(const std::wstring& path, const std::wstring& cityName);

} // namespace LumoLayer
