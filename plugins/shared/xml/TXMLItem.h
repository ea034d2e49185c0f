#pragma once

#include "platform/objects/Variant.h"

#include <memory>
#include <string>

class XmlTree;
struct _xmlNode;

enum class XmlItemType { Other, Comment, CData, Attribute, Element };

// Items stand for nodes of a document. They come from it (TXMLDocument.h) or from each other, and belong to whoever got
// them. A node lives as long as any item of its document, also after it was removed or another document was loaded.
// Characters that XML can't hold are dropped from the texts that are set.

class TXMLItem {
public:
    TXMLItem(std::shared_ptr<XmlTree> tree, _xmlNode* node) : m_tree(std::move(tree)), m_node(node) {}
    virtual ~TXMLItem() = default;

    XmlItemType ItemType() const { return GetNodeType(*m_node); }
    /// With its prefix: "atom:author".
    std::wstring NodeName() const;

protected:
    /// A text counts as an element.
    static XmlItemType GetNodeType(const _xmlNode& node);

    /// Throws _com_error E_NOINTERFACE for a text.
    static std::unique_ptr<TXMLItem> CreateObjectFromNode(const std::shared_ptr<XmlTree>& tree, _xmlNode* node);

    std::shared_ptr<XmlTree> m_tree;
    _xmlNode* m_node;
};

/// Character data.
class TXMLText : public TXMLItem {
public:
    using TXMLItem::TXMLItem;

    std::wstring Data() const;
    void SetData(std::wstring_view data);
    std::size_t Size() const { return Data().size(); }
};

class TXMLComment : public TXMLText {
public:
    using TXMLText::TXMLText;
};

class TXMLCData : public TXMLText {
public:
    using TXMLText::TXMLText;
};

class TXMLAttribute : public TXMLItem {
public:
    using TXMLItem::TXMLItem;

    std::wstring Name() const { return NodeName(); }
    Variant Value() const { return AsString(); }
    void SetValue(const Variant& value) { SetAsString(value.AsText()); }
    std::wstring AsString() const;
    void SetAsString(std::wstring_view text);
};
