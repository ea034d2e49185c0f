#pragma once

#include "plugins/notes/model/Categories.h"
#include "plugins/notes/model/NotesCollection.h"

#include <tinyxml.h>

namespace LumoNotes {

/// Writes a city's notes into an empty document, on request also those that were set aside. Gives the number of the
/// others.
int FillDocument(TiXmlDocument& document, const std::wstring& city, const Categories& categories,
                 const NotesCollection& notes, bool withMissing);

/// The document's root. Throws a loadException unless it names the city.
const TiXmlElement& RootOfCity(const TiXmlDocument& document, const std::wstring& city);

/// Whether the document names a city, but another one.
bool IsOfOtherCity(const TiXmlDocument& document, const std::wstring& city);

} // namespace LumoNotes
