#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace UpdateServerLib {

struct XmlAttribute {
    std::string_view name;
    std::wstring_view value;
};

/// An element with a text, in UTF-8 and on one line whatever the text and the values hold.
std::string XmlElement(std::string_view name, std::wstring_view text,
                       std::initializer_list<XmlAttribute> attributes = {});

} // namespace UpdateServerLib
