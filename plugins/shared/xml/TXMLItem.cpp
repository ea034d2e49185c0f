#include "plugins/shared/xml/TXMLItem.h"

#include "platform/objects/ComError.h"
#include "plugins/shared/xml/TXMLObject.h"
#include "plugins/shared/xml/XmlTree.h"

std::wstring TXMLItem::NodeName() const {
    switch (m_node->type) {
    case XML_CDATA_SECTION_NODE: return L"#cdata-section";
    case XML_COMMENT_NODE: return L"#comment";
    default: return FromXml(m_node->name);
    }
}

XmlItemType TXMLItem::GetNodeType(const _xmlNode& node) {
    switch (node.type) {
    case XML_ELEMENT_NODE:
    case XML_TEXT_NODE: return XmlItemType::Element;
    case XML_ATTRIBUTE_NODE: return XmlItemType::Attribute;
    case XML_CDATA_SECTION_NODE: return XmlItemType::CData;
    case XML_COMMENT_NODE: return XmlItemType::Comment;
    default: return XmlItemType::Other;
    }
}

std::unique_ptr<TXMLItem> TXMLItem::CreateObjectFromNode(const std::shared_ptr<XmlTree>& tree, _xmlNode* node) {
    if (node->type == XML_TEXT_NODE)
        throw _com_error(E_NOINTERFACE);
    switch (GetNodeType(*node)) {
    case XmlItemType::Element: return std::make_unique<TXMLObject>(tree, node);
    case XmlItemType::Attribute: return std::make_unique<TXMLAttribute>(tree, node);
    case XmlItemType::CData: return std::make_unique<TXMLCData>(tree, node);
    case XmlItemType::Comment: return std::make_unique<TXMLComment>(tree, node);
    default: return std::make_unique<TXMLItem>(tree, node);
    }
}

std::wstring TXMLText::Data() const {
    return FromXml(m_node->content);
}

void TXMLText::SetData(std::wstring_view data) {
    xmlNodeSetContent(m_node, XmlChars(ToXml(data)));
}

std::wstring TXMLAttribute::AsString() const {
    return WholeText(m_node);
}

void TXMLAttribute::SetAsString(std::wstring_view text) {
    SetAttributeText(m_node, text);
}
