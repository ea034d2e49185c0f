#pragma once

#include <string>
#include <string_view>

class TiXmlElement;

namespace LumoNotes {

TiXmlElement& AppendElement(TiXmlElement& parent, const char* name);
/// Reads back without blanks at its ends, and with single ones between words.
void AppendText(TiXmlElement& parent, const char* name, const std::string& text);

/// What the element begins with, when that is a text; else null, as for no element.
const char* TextOf(const TiXmlElement* element);

/// The number that a text begins with, after white space; 0 without one, and the nearest limit when it is out of range.
int ParseNumber(const char* text);

} // namespace LumoNotes
