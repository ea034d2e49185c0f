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

/// Takes what differs between two states of a file, unless it has been changed here too. Two new notes of one
/// organisation become one.
void TakeUpChanges(NotesContent& own, const NotesContent& former, const NotesContent& present);

/// Copies what this version doesn't know from one document to another, unless that has it.
void KeepUnknownParts(TiXmlDocument& document, const TiXmlDocument& from);

/// What a city's document holds. Throws a loadException for any other.
NotesContent ReadContent(const TiXmlDocument& document, const std::wstring& city);

/// The document's root. Throws a loadException unless it names the city.
const TiXmlElement& RootOfCity(const TiXmlDocument& document, const std::wstring& city);

/// Null when the document names no city.
const char* CityIn(const TiXmlDocument& document);
bool IsNameOfCity(const char* name, const std::wstring& city);

} // namespace LumoNotes
