#include "plugins/shared/xml/UnknownParts.h"

#include "plugins/shared/xml/XmlInMemory.h"
#include "plugins/shared/xml/XmlTree.h"

#include <unordered_set>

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

/// Tells a part from others of its owner. Those without a "uid" are the same if they have one name.
std::string KeyOf(const xmlNode* part) {
    return (part->type == XML_ATTRIBUTE_NODE ? '@' : ' ') + TextOf(part->name) + '#' + UidOf(part);
}

/// Calls `visit` for each attribute and element.
void ForEachPart(const xmlNode* owner, const auto& visit) {
    for (xmlNode* part : {reinterpret_cast<xmlNode*>(owner->properties), owner->children})
        for (; part; part = part->next)
            if (part->type == XML_ATTRIBUTE_NODE || part->type == XML_ELEMENT_NODE)
                visit(part);
}

/// The owner may be a folder of any number of objects.
std::unordered_set<std::string> KeysOfParts(const xmlNode* owner) {
    std::unordered_set<std::string> keys;
    ForEachPart(owner, [&](const xmlNode* part) { keys.insert(KeyOf(part)); });
    return keys;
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
        if (same == owners.end())
            return;
        const auto keys = KeysOfParts(same->second);
        ForEachPart(owner, [&](xmlNode* part) {
            if (!keys.contains(KeyOf(part)))
                m_parts[name].push_back(part);
        });
    });
    if (m_parts.empty())
        m_tree = nullptr;
}

std::string UnknownParts::AddedTo(std::string_view bytes) const {
    const auto tree = XmlTree::Parse(bytes);
    ForEachOwner(tree->Root(), [&](const std::string& name, xmlNode* owner) {
        const auto parts = m_parts.find(name);
        if (parts == m_parts.end())
            return;
        const auto keys = KeysOfParts(owner);
        for (xmlNode* part : parts->second)
            if (!keys.contains(KeyOf(part)))
                Add(owner, part);
    });
    return XmlFileContent(tree->Text());
}
