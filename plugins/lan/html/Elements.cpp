#include "plugins/lan/html/Elements.h"

namespace LumoLan {

std::wstring Tag(std::wstring_view name, std::initializer_list<Attribute> attributes) {
    std::wstring tag = L"<";
    tag += name;
    for (const Attribute& attribute : attributes)
        tag.append(L" ").append(attribute.name).append(L"=\"").append(attribute.value).append(L"\"");
    return tag + L">";
}

std::wstring Element(std::wstring_view name, std::initializer_list<Attribute> attributes, std::wstring_view content) {
    return Tag(name, attributes).append(content).append(L"</").append(name).append(L">");
}

std::wstring Rule() {
    return Tag(L"hr", {{L"color", L"rgb(223, 223, 223)"}, {L"size", L"1px"}});
}

} // namespace LumoLan
