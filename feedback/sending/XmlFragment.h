#pragma once

#include <string>
#include <string_view>

class TiXmlDocument;
class TiXmlElement;

namespace Feedback {

/// A root that holds the fragment's elements, in the document. Null when the fragment is not one that every reader of
/// XML takes.
const TiXmlElement* ParseFragment(TiXmlDocument& document, std::wstring_view fragment);

/// The fragment as it stands, or its text escaped when it is no XML.
std::wstring FragmentOrText(std::wstring_view fragment);

// Elements without attributes, and without blanks between them.

std::wstring MakeElementXml(std::wstring_view name, std::wstring_view fragment);
/// The text comes in plain.
std::wstring MakeTextXml(std::wstring_view name, std::wstring_view text);
/// Nothing for an empty text.
std::wstring MakeOptionalTextXml(std::wstring_view name, std::wstring_view text);

} // namespace Feedback
