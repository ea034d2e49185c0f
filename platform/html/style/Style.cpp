#include "platform/html/style/Style.h"

#include "platform/html/style/Declarations.h"
#include "platform/html/tree/Ascii.h"

#include <cstring>

#include <litehtml/litehtml.h>

namespace Platform::Html {
namespace {

constexpr std::size_t kMostSharedStyles = 1000;

void AddProperty(litehtml::style& properties, const Declaration& declaration) {
    try {
        properties.add_property(declaration.name.c_str(), declaration.value.c_str(), "", declaration.important,
                                nullptr);
    } catch (const std::logic_error&) {
        // The library reads past the end of some malformed shorthands; such a declaration counts as absent.
    }
}

} // namespace

std::shared_ptr<Style> Style::Origin(bool forPaper) {
    static std::shared_ptr<Style> origins[2];
    std::shared_ptr<Style>& origin = origins[forPaper];
    if (!origin || origin->m_descendantCount > kMostSharedStyles)
        origin = std::make_shared<Style>();
    return origin;
}

Style::Style(Style* parent, std::string_view declarations)
    : m_parent(parent), m_origin(parent ? parent->m_origin : *this), m_properties(std::make_unique<litehtml::style>()) {
    while (!declarations.empty()) {
        for (const Declaration& declaration : ParseDeclarations(Take(declarations, declarations.find('\0'))))
            AddProperty(*m_properties, declaration);
        Take(declarations, 1);
    }
}

Style::~Style() = default;

Style& Style::Child(const std::string& declarations) {
    auto& child = m_children[declarations];
    if (!child) {
        child = std::make_unique<Style>(this, declarations);
        ++m_origin.m_descendantCount;
    }
    return *child;
}

const char* Style::Find(const char* name, bool inherited) const {
    const char* value = m_properties->get_property(name);
    if (value ? std::strcmp(value, "inherit") != 0 : !inherited)
        return value;
    return m_parent ? m_parent->Find(name, inherited) : nullptr;
}

std::string_view Style::Get(const char* name, bool inherited) const {
    const char* value = Find(name, inherited);
    return value ? value : "";
}

} // namespace Platform::Html
