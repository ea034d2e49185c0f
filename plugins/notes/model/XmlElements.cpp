#include "plugins/notes/model/XmlElements.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <tinyxml.h>

namespace LumoNotes {

TiXmlElement& AppendElement(TiXmlElement& parent, const char* name) {
    return *parent.LinkEndChild(new TiXmlElement(name))->ToElement();
}

void AppendText(TiXmlElement& parent, const char* name, const std::string& text) {
    AppendElement(parent, name).LinkEndChild(new TiXmlText(text));
}

const char* TextOf(const TiXmlElement* element) {
    const TiXmlNode* first = element ? element->FirstChild() : nullptr;
    return first && first->ToText() ? first->Value() : nullptr;
}

int ParseNumber(const char* text) {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<long long>(std::strtoll(text, nullptr, 10), Limits::min(), Limits::max()));
}

} // namespace LumoNotes
