#pragma once

#include "platform/Types.h"

#include <string>

namespace LumoLayer {

constexpr const wchar_t* kLayerFiles = L"KML Files (*.kml;*.kmz)\0*.kml;*.kmz\0";
constexpr const wchar_t* kArchives = L"KMZ Files (*.kmz)\0*.kmz\0";

// The path that the user chooses; empty when he cancels.
std::wstring AskFileToOpen(HWND owner, const wchar_t* filter);
/// A name without ".kmz" gets it: by that extension `TKMLParser` writes an archive, which has the pictures in it.
std::wstring AskArchiveToSave(HWND owner);

} // namespace LumoLayer
