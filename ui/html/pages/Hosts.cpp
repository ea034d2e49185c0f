#include "ui/html/pages/Hosts.h"

#include <charconv>

namespace HtmlGen {
namespace {

bool IsBelow(const std::string& name, const std::string& parent) {
    return name.size() > parent.size() && name.starts_with(parent) && name[parent.size()] == '.';
}

} // namespace

std::vector<std::string> MakeStringVector(std::size_t count) {
    std::vector<std::string> texts;
    texts.reserve(count);
    for (std::size_t index = 0; index < count; ++index)
        texts.push_back(std::to_string(index));
    return texts;
}

ComplexHost::ComplexHost(std::vector<ICallback*> hosts) : m_hosts(std::move(hosts)) {
    std::erase(m_hosts, nullptr);
}

ComplexHost::ComplexHost(ICallback* first, ICallback* second, ICallback* third, ICallback* fourth, ICallback* fifth)
    : ComplexHost(std::vector{first, second, third, fourth, fifth}) {}

std::string ComplexHost::Value(const std::string& name) {
    for (ICallback* host : m_hosts) {
        if (auto value = host->Value(name); !value.empty())
            return value;
    }
    return {};
}

std::vector<std::string> ComplexHost::Children(const std::string& name) {
    for (ICallback* host : m_hosts) {
        if (auto children = host->Children(name); !children.empty())
            return children;
    }
    return {};
}

std::string ComplexHost::LoadFile(const std::string& name) {
    for (ICallback* host : m_hosts) {
        if (auto text = host->LoadFile(name); !text.empty())
            return text;
    }
    return {};
}

std::string ListHost::Value(const std::string& name) {
    if (name == m_name)
        return std::to_string(Count());
    if (IsBelow(m_name, name))
        return name;
    return IsBelow(name, m_name) ? ElementValue(name.substr(m_name.size() + 1)) : std::string();
}

std::vector<std::string> ListHost::Children(const std::string& name) {
    return MakeStringVector(name == m_name ? Count() : 0);
}

std::string ListHost::ElementValue(const std::string& indexAndField) const {
    const std::size_t dot = indexAndField.find('.');
    if (dot == std::string::npos)
        return indexAndField;
    std::size_t index = 0;
    const char* const indexEnd = indexAndField.data() + dot;
    const auto [end, error] = std::from_chars(indexAndField.data(), indexEnd, index);
    if (error != std::errc() || end != indexEnd || index >= Count())
        return {};
    try {
        return Field(index, indexAndField.substr(dot + 1));
    } catch (const std::exception&) {
        return {};
    }
}

} // namespace HtmlGen
