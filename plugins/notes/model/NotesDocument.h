#pragma once

#include "plugins/notes/model/Categories.h"
#include "plugins/notes/model/CollectionElement.h"

#include <tinyxml.h>

namespace LumoNotes {

/// What a file of notes holds.
struct NotesContent {
    std::vector<CollectionElement> notes;
    Categories categories;
};

/// Writes a city's notes into an empty document.
void FillDocument(TiXmlDocument& document, const std::wstring& city, const NotesContent& content);

/// Takes what differs between two states of a file, unless it has been changed here too.
void TakeUpChanges(NotesContent& own, const NotesContent& former, const NotesContent& present);

/// The document's root. Throws a loadException unless it names the city.
const TiXmlElement& RootOfCity(const TiXmlDocument& document, const std::wstring& city);

/// Whether the document names a city, but another one.
bool IsOfOtherCity(const TiXmlDocument& document, const std::wstring& city);

} // namespace LumoNotes
