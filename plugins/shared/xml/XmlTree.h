#pragma once

#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include <libxml/tree.h>

class XmlEssence;
struct XmlReading;

/// The nodes of one document. Their names are plain: "atom:author" is one name, and "xmlns" an attribute like others. A
/// prefix of the root element's own kind is left out.
class XmlTree {
public:
    /// Null for bytes that are no well-formed document. Texts of white space alone are left out. Never opens another
    /// file or address: a document type is passed over, so a document that needs its entities is refused.
    static std::shared_ptr<XmlTree> Parse(std::istream& input, const XmlReading& reading);
    static std::shared_ptr<XmlTree> Parse(std::string_view bytes);

    XmlTree() = default;
    XmlTree(const XmlTree&) = delete;
    XmlTree& operator=(const XmlTree&) = delete;
    ~XmlTree();

    /// For who makes the tree.
    void Own(xmlDoc* document) { m_document = document; }
    xmlDoc* Document() const { return m_document; }
    xmlNode* Root() const { return xmlDocGetRootElement(m_document); }

    /// Takes a node or an attribute out of its place. It lives on for the items that stand for it.
    void Remove(xmlNode* node);

    /// Puts what was made of an element in the place of its content.
    void Condense(xmlNode* element, std::unique_ptr<XmlEssence> essence);
    /// Null when there is none.
    std::unique_ptr<XmlEssence> TakeEssence(const xmlNode* element);

    /// The document in UTF-8, without a declaration.
    std::string Text() const;

private:
    xmlDoc* m_document = nullptr;
    std::vector<xmlNode*> m_removed;
    /// An element has the number of its own, from 1 on.
    std::vector<std::unique_ptr<XmlEssence>> m_essences;
};

/// A text as libxml2 takes it, without the characters that no document can hold.
std::string ToXml(std::wstring_view text);

/// The same for the name of an element or attribute; throws std::invalid_argument for what can't be one.
std::string ToXmlName(std::wstring_view name);

inline const xmlChar* XmlChars(const std::string& text) {
    return reinterpret_cast<const xmlChar*>(text.c_str());
}

/// Null gives an empty text.
std::wstring FromXml(const xmlChar* text);

/// The texts of the node and of all below it.
std::wstring WholeText(const xmlNode* node);

void SetAttributeText(xmlNode* attribute, std::wstring_view text);
