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

} // namespace Feedback
