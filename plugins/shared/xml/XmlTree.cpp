#include "plugins/shared/xml/XmlTree.h"

#include "platform/text/CodePages.h"
#include "plugins/shared/xml/TXMLObject.h"
#include "plugins/shared/xml/XmlReading.h"

#include <boost/iostreams/device/array.hpp>
#include <boost/iostreams/stream.hpp>
#include <libxml/SAX2.h>
#include <libxml/parser.h>

#include <sstream>

namespace {

/// Whoever reads a document goes down it by recursion.
constexpr int kDeepestElement = 256;
/// Each element with a prefix is compared with all that are declared around it.
constexpr int kMostNamespaces = 256;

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

/// Old programs wrote the system's code page without saying so.
bool MayBeCp1251(std::istream& input) {
    input.clear();
    input.seekg(0);
    std::ostringstream bytes;
    bytes << input.rdbuf();
    const std::string text = bytes.str();
    const bool hasByteOrderMark = text.starts_with("\xFF\xFE") || text.starts_with("\xFE\xFF");
    return !hasByteOrderMark && !xmlCheckUTF8(XmlChars(text));
}

/// Some programs write a prefix before the names of the document's own kind.
template <class Node>
void UsePlainName(Node* node, const xmlNs* documentSpace) {
    const bool isOwn = node->ns && documentSpace && xmlStrEqual(node->ns->href, documentSpace->href);
    if (node->ns && node->ns->prefix && !isOwn) {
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

void RemoveBlanks(xmlNode* element) {
    for (xmlNode *child = element->children, *next; child; child = next) {
        next = child->next;
        if (child->type == XML_TEXT_NODE && xmlIsBlankNode(child)) {
            xmlUnlinkNode(child);
            xmlFreeNode(child);
        }
    }
}

/// Texts, CDATA sections and comments beside each other make one value.
void JoinTexts(xmlNode* element) {
    const auto isPart = [](const xmlNode* child) {
        return child->type == XML_TEXT_NODE || child->type == XML_CDATA_SECTION_NODE || child->type == XML_COMMENT_NODE;
    };
    const xmlNode* child = element->children;
    if (!child || !child->next)
        return;
    while (child && isPart(child))
        child = child->next;
    const XmlString text(child ? nullptr : xmlNodeGetContent(element));
    if (!text || !*text)
        return;
    xmlFreeNodeList(std::exchange(element->children, nullptr));
    element->last = nullptr;
    xmlAddChild(element, xmlNewDocText(element->doc, text.get()));
}

bool HoldsEntity(const xmlNode* element) {
    const xmlNode* child = element->children;
    while (child && child->type != XML_ENTITY_REF_NODE)
        child = child->next;
    return child != nullptr;
}

/// Makes a tree of a document while that is read.
class TreeBuilder {
public:
    TreeBuilder(std::istream& input, const XmlReading& reading) : m_input(input), m_reading(reading) {
        if (reading.onStart)
            reading.onStart();
        m_input.clear();
        m_input.seekg(0, std::ios::end);
        m_size = static_cast<std::size_t>(std::max<std::streamoff>(m_input.tellg(), 0));
        m_input.seekg(0);
    }

    std::shared_ptr<XmlTree> Build(const char* encoding) {
        // The size of texts is limited without XML_PARSE_HUGE, and a long line on the map would not load again.
        constexpr int kOptions =
            XML_PARSE_NONET | XML_PARSE_NOBLANKS | XML_PARSE_HUGE | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
        const std::unique_ptr<xmlParserCtxt, XmlDeleter> parser(xmlNewParserCtxt());
        if (!parser)
            throw std::bad_alloc();
        const SilentErrors silent;
        parser->_private = this;
        parser->sax->startElementNs = StartElement;
        parser->sax->endElementNs = EndElement;
        // Without declarations no entity can grow or name a file.
        parser->sax->internalSubset = nullptr;
        parser->sax->externalSubset = nullptr;
        parser->sax->entityDecl = nullptr;
        parser->sax->unparsedEntityDecl = nullptr;
        m_tree->Own(xmlCtxtReadIO(parser.get(), ReadBlock, nullptr, this, nullptr, encoding, kOptions));
        if (m_failure)
            std::rethrow_exception(m_failure);
        return m_tree->Document() && !m_isStopped ? m_tree : nullptr;
    }

    /// Whether another encoding would change nothing.
    bool IsStopped() const { return m_isStopped; }

private:
    static TreeBuilder& Of(void* parser) {
        return *static_cast<TreeBuilder*>(static_cast<xmlParserCtxt*>(parser)->_private);
    }

    /// No exception may pass through the parser.
    template <class Work>
    void Guard(const Work& work) {
        try {
            m_isStopped = m_isStopped || !work();
        } catch (...) {
            m_failure = std::current_exception();
            m_isStopped = true;
        }
    }

    static int ReadBlock(void* context, char* target, int length) {
        auto& self = *static_cast<TreeBuilder*>(context);
        self.Guard([&] { return self.Report(); });
        if (self.m_isStopped || self.m_input.bad())
            return -1;
        self.m_input.read(target, length);
        self.m_done += self.m_input.gcount();
        return static_cast<int>(self.m_input.gcount());
    }

    bool Report() {
        constexpr std::size_t kStep = 1 << 20;
        if (!m_reading.onProgress || m_done < m_nextReport)
            return true;
        m_nextReport = m_done + kStep;
        return m_reading.onProgress(m_done, std::max(m_done, m_size));
    }

    static void StartElement(void* parser, const xmlChar* name, const xmlChar* prefix, const xmlChar* space,
                             int spaceCount, const xmlChar** spaces, int attributeCount, int defaultCount,
                             const xmlChar** attributes) {
        xmlSAX2StartElementNs(parser, name, prefix, space, spaceCount, spaces, attributeCount, defaultCount,
                              attributes);
        const auto& state = *static_cast<xmlParserCtxt*>(parser);
        if (state.nodeNr > kDeepestElement || state.nsNr > 2 * kMostNamespaces) // prefixes and addresses
            Of(parser).Stop(parser);
    }

    static void EndElement(void* parser, const xmlChar* name, const xmlChar* prefix, const xmlChar* space) {
        xmlNode* const element = static_cast<xmlParserCtxt*>(parser)->node;
        xmlSAX2EndElementNs(parser, name, prefix, space);
        TreeBuilder& self = Of(parser);
        self.Guard([&] { return self.Finish(element); });
        if (self.m_isStopped)
            self.Stop(parser);
    }

    void Stop(void* parser) {
        m_isStopped = true;
        xmlStopParser(static_cast<xmlParserCtxt*>(parser));
    }

    /// False for what can't be read. Those inside have been finished.
    bool Finish(xmlNode* element) {
        if (!element || HoldsEntity(element))
            return false;
        const xmlNs* const documentSpace = xmlDocGetRootElement(element->doc)->ns;
        for (xmlAttr* attribute = element->properties; attribute; attribute = attribute->next)
            UsePlainName(attribute, documentSpace);
        UsePlainName(element, documentSpace);
        RemoveBlanks(element);
        JoinTexts(element);
        TurnNamespacesIntoAttributes(element); // after the names inside, which refer to them
        if (m_reading.onElement) {
            TXMLObject item(m_tree, element);
            m_reading.onElement(item);
        }
        return true;
    }

    std::istream& m_input;
    const XmlReading& m_reading;
    const std::shared_ptr<XmlTree> m_tree = std::make_shared<XmlTree>();
    std::size_t m_size = 0;
    std::size_t m_done = 0;
    std::size_t m_nextReport = 0;
    bool m_isStopped = false;
    std::exception_ptr m_failure;
};

bool IsAllowed(wchar_t unit) {
    return unit >= L' ' ? unit != 0xFFFE && unit != 0xFFFF : unit == L'\t' || unit == L'\n' || unit == L'\r';
}

} // namespace

std::shared_ptr<XmlTree> XmlTree::Parse(std::istream& input, const XmlReading& reading) {
    TreeBuilder builder(input, reading);
    auto tree = builder.Build(nullptr);
    if (tree || builder.IsStopped())
        return tree;
    return MayBeCp1251(input) ? TreeBuilder(input, reading).Build("windows-1251") : nullptr;
}

std::shared_ptr<XmlTree> XmlTree::Parse(std::string_view bytes) {
    boost::iostreams::stream<boost::iostreams::array_source> input(bytes.data(), bytes.size());
    return Parse(input, {});
}

XmlTree::~XmlTree() {
    std::ranges::for_each(m_removed, xmlFreeNode);
    xmlFreeDoc(m_document);
}

void XmlTree::Remove(xmlNode* node) {
    xmlUnlinkNode(node);
    m_removed.push_back(node);
}

void XmlTree::Condense(xmlNode* element, std::unique_ptr<XmlEssence> essence) {
    xmlFreeNodeList(std::exchange(element->children, nullptr));
    element->last = nullptr;
    xmlFreePropList(std::exchange(element->properties, nullptr));
    m_essences.push_back(std::move(essence));
    element->_private = reinterpret_cast<void*>(m_essences.size());
}

std::unique_ptr<XmlEssence> XmlTree::TakeEssence(const xmlNode* element) {
    const auto number = reinterpret_cast<std::uintptr_t>(element->_private);
    return number != 0 ? std::move(m_essences[number - 1]) : nullptr;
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
