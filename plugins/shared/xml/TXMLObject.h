#pragma once

#include "plugins/shared/xml/TXMLItem.h"

#include <cstdint>

// Elements. Names of attributes are compared exactly, those of child elements without regard to the case of Latin
// letters. A name that XML does not allow throws std::invalid_argument when it is written.

class TXMLElement : public TXMLItem {
public:
    using TXMLItem::TXMLItem;

    /// Replaces an attribute of the same name.
    void AppendAttribute(std::wstring_view name, const Variant& value);
    /// The same, but an empty name or text writes nothing.
    void AppendAttributeEx(std::wstring_view name, std::wstring_view text);

    /// Null when there is none.
    std::unique_ptr<TXMLAttribute> FindAttribute(std::wstring_view name) const;
    /// Empty when there is none.
    std::wstring GetAttributeValueEx(std::wstring_view name) const;
    void RemoveAttribute(std::wstring_view name);
    int AttrCount() const;

private:
    _xmlNode* Attribute(std::wstring_view name) const;
};

/// An element whose content is one value: its first text or CDATA section. Numbers and dates are 0 in an empty element.
class TXMLField : public TXMLElement {
public:
    using TXMLElement::TXMLElement;

    /// Whether there is no text in it, nor in anything below it.
    bool IsEmpty() const;

    std::wstring AsString() const;
    /// The same in UTF-8. It lasts as long as the element stays as it is.
    std::string_view Utf8Text() const;
    void SetAsString(std::wstring_view text);
    /// The same for a text that has only allowed characters.
    void SetUtf8Text(const std::string& text);

    // Reading throws _com_error for a text that is no such number. Fractions have a decimal point.
    std::int32_t AsInteger() const;
    void SetAsInteger(std::int32_t value);
    std::int64_t AsInt64() const;
    void SetAsInt64(std::int64_t value);
    double AsFloat() const;
    void SetAsFloat(double value);

    /// "yyyymmdd" at the start of the text; 0 when there is no such day. The time of day is not written.
    DATE AsDateTime() const;
    void SetAsDateTime(DATE value);

    /// See plugins/shared/text/Base64.h.
    std::string AsBase64() const;
    void SetAsBase64(std::string_view bytes);
};

/// What somebody makes of an element while the document is read, so that the whole of it never lies in memory.
class XmlEssence {
public:
    virtual ~XmlEssence() = default;
};

/// An element with children. Its items can't stand for plain text, so walking over text between elements throws
/// _com_error E_NOINTERFACE.
class TXMLObject : public TXMLField {
public:
    using TXMLField::TXMLField;

    // These append after the last child.
    std::unique_ptr<TXMLObject> AppendNode(std::wstring_view tag);
    std::unique_ptr<TXMLField> AppendField(std::wstring_view tag);
    std::unique_ptr<TXMLCData> AppendCData(std::wstring_view data);
    /// Throws std::invalid_argument for a text that would end the comment.
    std::unique_ptr<TXMLComment> AppendComment(std::wstring_view comment);
    /// An element with this text; an empty tag or text writes nothing.
    void AppendFieldEx(std::wstring_view tag, std::wstring_view text);

    /// The first child element of that name, or null.
    std::unique_ptr<TXMLObject> FindChild(std::wstring_view name) const;
    bool IsChildExists(std::wstring_view name) const;
    void RemoveChild(std::wstring_view name);

    /// The value of the first child element of that name that has any content; empty when there is none.
    std::wstring GetFieldValueEx(std::wstring_view name) const;

    /// The next child in the document's order, or null at the end. Lookups don't disturb the walk.
    std::unique_ptr<TXMLItem> Next();
    void ResetIterator() { m_current = nullptr; }

    /// Whether that is its name, in any case of Latin letters.
    bool IsNamed(std::wstring_view name) const;

    /// Destroys the element's attributes and all that is in it. What was made of them takes their place.
    void Condense(std::unique_ptr<XmlEssence> essence);
    /// Gives that away; null when there is none.
    std::unique_ptr<XmlEssence> TakeEssence();

    int ChildCount() const;
    /// Counts from 0; null when there is none.
    std::unique_ptr<TXMLItem> GetChild(int index) const;

private:
    _xmlNode* Append(_xmlNode* child);
    _xmlNode* AppendElement(std::wstring_view tag);

    /// What Next gave last; null before the first child.
    _xmlNode* m_current = nullptr;
};
