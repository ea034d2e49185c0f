#include "plugins/shared/xml/XmlTree.h"

#include "platform/system/CodePages.h"

#include <libxml/parser.h>

namespace {

/// Whoever reads a document goes down it by recursion.
constexpr int kDeepestElement = 256;

struct XmlDeleter {
    void operator()(xmlChar* text) const { xmlFree(text); }
    void operator()(xmlParserCtxt* parser) const { xmlFreeParserCtxt(parser); }
};
using XmlString = std::unique_ptr<xmlChar, XmlDeleter>;

/// Without it, libxml2 tells the standard error stream of damaged encodings.
class SilentErrors {
public:
    SilentErrors() {
        xmlSetStructuredErrorFunc(nullptr, [](void*, xmlError*) {});
    }
    ~SilentErrors() { xmlSetStructuredErrorFunc(m_context, m_previous); }

private:
    void* m_context = xmlStructuredErrorContext;
    xmlStructuredErrorFunc m_previous = xmlStructuredError;
};

xmlDoc* ParseDocument(std::string_view bytes, const char* encoding) {
    // The size of texts is limited without XML_PARSE_HUGE, and a long line on the map would not load again.
    constexpr int kOptions =
        XML_PARSE_NONET | XML_PARSE_NOBLANKS | XML_PARSE_HUGE | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
    if (bytes.size() > static_cast<std::size_t>(std::numeric_limits<int>::max()))
        return nullptr;

    const std::unique_ptr<xmlParserCtxt, XmlDeleter> parser(xmlNewParserCtxt());
    if (!parser)
        throw std::bad_alloc();
    const SilentErrors silent;
    // Without declarations no entity can grow or name a file.
    parser->sax->internalSubset = nullptr;
    parser->sax->externalSubset = nullptr;
    parser->sax->entityDecl = nullptr;
    parser->sax->unparsedEntityDecl = nullptr;
    return xmlCtxtReadMemory(parser.get(), bytes.data(), static_cast<int>(bytes.size()), nullptr, encoding, kOptions);
}

/// Old programs wrote the system's code page without saying so.
bool MayBeCp1251(std::string_view bytes) {
    const bool hasByteOrderMark = bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
    return !hasByteOrderMark && !xmlCheckUTF8(XmlChars(std::string(bytes)));
}

template <class Node>
void UsePlainName(Node* node) {
    if (node->ns && node->ns->prefix) {
        const std::string name = ToXml(FromXml(node->ns->prefix) + L":" + FromXml(node->name));
        xmlNodeSetName(reinterpret_cast<xmlNode*>(node), XmlChars(name));
    }
    node->ns = nullptr;
}

void TurnNamespacesIntoAttributes(xmlNode* element) {
    for (const xmlNs* space = element->nsDef; space; space = space->next) {
        const std::string name = space->prefix ? "xmlns:" + ToXml(FromXml(space->prefix)) : "xmlns";
        xmlNewNsProp(element, nullptr, XmlChars(name), space->href);
    }
    xmlFreeNsList(std::exchange(element->nsDef, nullptr));
}

bool IsBlank(const xmlNode* node) {
    return node->type == XML_TEXT_NODE && xmlIsBlankNode(node);
}

/// False for an element that lies too deep or holds an entity.
bool Simplify(xmlNode* element, int depth) {
    if (depth > kDeepestElement)
        return false;
    UsePlainName(element);
    for (xmlAttr* attribute = element->properties; attribute; attribute = attribute->next)
        UsePlainName(attribute);

    for (xmlNode *child = element->children, *next; child; child = next) {
        next = child->next;
        if (child->type == XML_ENTITY_REF_NODE || (child->type == XML_ELEMENT_NODE && !Simplify(child, depth + 1)))
            return false;
        if (IsBlank(child)) {
            xmlUnlinkNode(child);
            xmlFreeNode(child);
        }
    }
    TurnNamespacesIntoAttributes(element); // after the names below, which refer to them
    return true;
}

bool IsAllowed(wchar_t unit) {
    return unit >= L' ' ? unit != 0xFFFE && unit != 0xFFFF : unit == L'\t' || unit == L'\n' || unit == L'\r';
}

} // namespace

std::shared_ptr<XmlTree> XmlTree::Parse(std::string_view bytes) {
    xmlDoc* document = ParseDocument(bytes, nullptr);
    if (!document && MayBeCp1251(bytes))
        document = ParseDocument(bytes, "windows-1251");
    if (!document)
        return nullptr;
    auto tree = std::make_shared<XmlTree>(document);
    return Simplify(tree->Root(), 1) ? tree : nullptr;
}

XmlTree::~XmlTree() {
    std::ranges::for_each(m_removed, xmlFreeNode);
    xmlFreeDoc(m_document);
}

void XmlTree::Remove(xmlNode* node) {
    xmlUnlinkNode(node);
    m_removed.push_back(node);
}

std::string XmlTree::Text() const {
    xmlChar* dump = nullptr;
    int size = 0;
    xmlDocDumpMemoryEnc(m_document, &dump, &size, "UTF-8");
    const XmlString owned(dump);
    if (!dump)
        throw std::bad_alloc();

    const std::string_view text(reinterpret_cast<const char*>(dump), size);
    const std::size_t start = text.find('<', text.find("?>"));
    return std::string(text.substr(start, text.rfind('>') + 1 - start));
}

std::string ToXml(std::wstring_view text) {
    if (std::ranges::all_of(text, IsAllowed))
        return Platform::ToUtf8(text);
    std::wstring allowed;
    std::ranges::copy_if(text, std::back_inserter(allowed), IsAllowed);
    return Platform::ToUtf8(allowed);
}

std::string ToXmlName(std::wstring_view name) {
    const std::string text = Platform::ToUtf8(name);
    if (xmlValidateQName(XmlChars(text), false) != 0)
        throw std::invalid_argument("no XML name: " + text);
    return text;
}

std::wstring FromXml(const xmlChar* text) {
    return text ? Platform::FromUtf8(reinterpret_cast<const char*>(text)) : std::wstring();
}

std::wstring WholeText(const xmlNode* node) {
    return FromXml(XmlString(xmlNodeGetContent(node)).get());
}

void SetAttributeText(xmlNode* attribute, std::wstring_view text) {
    const XmlString escaped(xmlEncodeSpecialChars(attribute->doc, XmlChars(ToXml(text))));
    xmlNodeSetContent(attribute, escaped.get());
}
