#pragma once

#include "plugins/shared/xml/TXMLObject.h"

#include <functional>

/// The root of the document whose file has these bytes. Null for what is no well-formed document.
std::unique_ptr<TXMLObject> ParseXml(std::string_view bytes);

/// The bytes of the file that holds such a text as its document, in UTF-16.
std::string XmlFileContent(std::string_view text);

/// The same for a part of the document: the bytes that it has in the file, one piece after the other.
void ForEachFilePiece(std::string_view text, const std::function<void(std::string_view bytes)>& take);
