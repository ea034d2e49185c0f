#pragma once

#include <string>
#include <string_view>

class TiXmlDocument;

namespace LumoNotes {

/// Fills a document from a file in UTF-8 or UTF-16, with single line feeds in its texts. Throws a loadException, and
/// then leaves the document empty.
void LoadXmlFile(const std::wstring& path, TiXmlDocument& document);
/// The same from a file's bytes. False, with an empty document, when they are damaged.
bool ParseXmlFile(std::string_view bytes, TiXmlDocument& document);

/// The bytes of the file that holds the document.
std::string XmlFileContent(const TiXmlDocument& document);

} // namespace LumoNotes
