#pragma once

#include <string>

/// Whether the text parses as XML. A row of elements does; an empty text does not.
bool IsWellFormedXml(std::wstring_view text);

/// Turns the description of a search into the texts shown for it. The description is a row of UTF-8 XML elements:
/// "caption", "description" and "criterion".
///
/// `html` becomes the caption, the phrases and the criteria in bold. `caption` is replaced only when there is one.
/// `plain` gets a line appended for each phrase and criterion. Each may be null. False, with nothing written, when the
/// XML does not parse.
bool FormatCriteriaXml(const std::string& xml, std::wstring* html, std::wstring* caption, std::wstring* plain);
