#pragma once

#include <string>

class TiXmlDocument;

namespace LumoNotes {

/// Fills a document from a file in UTF-8 or UTF-16, with single line feeds in its texts. Throws a loadException, and
/// then leaves the document empty.
void LoadXmlFile(const std::wstring& path, TiXmlDocument& document);

/// Whether the file is on the disk. Else the former one is as it was.
[[nodiscard]] bool SaveXmlFile(const std::wstring& path, const TiXmlDocument& document);

} // namespace LumoNotes
