#pragma once

#include "plugins/shared/xml/TXMLObject.h"

#include <functional>

/// The root of the document whose file has these bytes. Null for what is no well-formed document.
std::unique_ptr<TXMLObject> ParseXml(std::string_view bytes);

/// The text of a document, in UTF-8, to whose root the function gives a content.
std::string MakeXml(const std::function<void(TXMLObject& root)>& fill);

/// The bytes of the file that holds such a text as its document, in UTF-16.
std::string XmlFileContent(std::string_view text);
