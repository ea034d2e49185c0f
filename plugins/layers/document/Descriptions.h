#pragma once

#include "plugins/layers/kml/TKMLParser.h"

namespace LumoLayer {

// The pictures in an object's HTML go with it into an archive.

/// Puts them there, and gives the HTML that refers to them.
std::wstring PackDescription(const std::wstring& html, TKMLParser& parser);
/// The HTML of an object that has just been read. It refers to copies of what was in the archive, and to other files on
/// this machine only when the layers are the user's own.
std::wstring UnpackDescription(std::wstring html, TKMLParser& parser);

/// HTML that shows the description of an object, with its pictures.
std::wstring DescriptionToShow(const std::wstring& description);

/// The HTML of an object that is described for the user's own file keeps its pictures, whatever becomes of the updated
/// group from which it has come.
void KeepPictures(std::wstring& html, TKMLParser& parser);

} // namespace LumoLayer
