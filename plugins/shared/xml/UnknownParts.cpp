#include "plugins/shared/xml/UnknownParts.h"

#include "plugins/shared/xml/XmlInMemory.h"
#include "plugins/shared/xml/XmlTree.h"

namespace {

std::string TextOf(const xmlChar* text) {
    return text ? reinterpret_cast<const char*>(text) : "";
}

std::string UidOf(const xmlNode* element) {
    const xmlAttr* const uid = element->type == XML_ELEMENT_NODE ? xmlHasProp(element, XmlChars("uid")) : nullptr;
    return uid && uid->children ? TextOf(uid->children->content) : "";
}

/// Calls `visit` for each element that can own parts, with a text that tells it from the others.
void ForEachOwner(xmlNode* element, const auto& visit) {
    for (; element; element = element->next) {
        if (element->type != XML_ELEMENT_NODE)
            continue;
        const std::string uid = UidOf(element);
        const bool isTop = element->parent && element->parent == xmlDocGetRootElement(element->doc);
        if (!uid.empty() || isTop)
            visit(uid.empty() ? TextOf(element->name) : '#' + uid, element);
        ForEachOwner(element->children, visit);
    }
}

xmlNode* FirstAttribute(const xmlNode* element) {
    return reinterpret_cast<xmlNode*>(element->properties);
}

/// Whether there is such a part; of those with a "uid", the very same.
bool HasPart(const xmlNode* owner, const xmlNode* part) {
    const xmlNode* each = part->type == XML_ATTRIBUTE_NODE ? FirstAttribute(owner) : owner->children;
    while (each && !(xmlStrEqual(each->name, part->name) && UidOf(each) == UidOf(part)))
        each = each->next;
    return each;
}

void Add(xmlNode* owner, xmlNode* part) {
    if (part->type != XML_ATTRIBUTE_NODE)
        xmlAddChild(owner, xmlDocCopyNode(part, owner->doc, 1));
    else
        xmlNewNsProp(owner, nullptr, part->name, part->children ? part->children->content : nullptr);
}

} // namespace

UnknownParts::UnknownParts(std::string_view bytes, std::string_view known) : m_tree(XmlTree::Parse(bytes)) {
    const auto knownTree = XmlTree::Parse(known);
    if (!m_tree || !knownTree)
        return;
    std::map<std::string, const xmlNode*> owners;
    ForEachOwner(knownTree->Root(), [&](const std::string& name, const xmlNode* owner) { owners[name] = owner; });
    ForEachOwner(m_tree->Root(), [&](const std::string& name, const xmlNode* owner) {
        const auto same = owners.find(name);
        for (xmlNode* part : {FirstAttribute(owner), owner->children})
            for (; part && same != owners.end(); part = part->next)
                if ((part->type == XML_ATTRIBUTE_NODE || part->type == XML_ELEMENT_NODE) &&
                    !HasPart(same->second, part))
                    m_parts[name].push_back(part);
    });
    if (m_parts.empty())
        m_tree = nullptr;
}

std::string UnknownParts::AddedTo(std::string_view bytes) const {
    const auto tree = XmlTree::Parse(bytes);
    ForEachOwner(tree->Root(), [&](const std::string& name, xmlNode* owner) {
        if (const auto parts = m_parts.find(name); parts != m_parts.end())
            for (xmlNode* part : parts->second)
                if (!HasPart(owner, part))
                    Add(owner, part);
    });
    return XmlFileContent(tree->Text());
}
