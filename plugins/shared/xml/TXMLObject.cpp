#include "plugins/shared/xml/TXMLObject.h"

#include "platform/objects/ComError.h"
#include "platform/text/CodePages.h"
#include "plugins/shared/text/Base64.h"
#include "plugins/shared/xml/XmlTree.h"

#include <charconv>

namespace {

constexpr std::size_t kDayLength = std::string_view("yyyymmdd").size();

constexpr char32_t SmallLatin(char32_t letter) {
    return letter >= 'A' && letter <= 'Z' ? letter + ('a' - 'A') : letter;
}

/// Every value that is read needs this: names are compared as they are, without a copy.
bool HasName(const xmlNode* element, std::wstring_view name) {
    const xmlChar* own = element->name;
    for (const wchar_t letter : name) {
        if (letter > 0x7F || *own > 0x7F)
            return xmlStrcasecmp(element->name, XmlChars(ToXml(name))) == 0;
        if (SmallLatin(*own++) != SmallLatin(letter)) // also at the name's end
            return false;
    }
    return *own == 0;
}

/// The child element of that name at the place or after it.
xmlNode* FindElement(xmlNode* child, std::wstring_view name) {
    while (child && (child->type != XML_ELEMENT_NODE || !HasName(child, name)))
        child = child->next;
    return child;
}

template <class Integer>
Integer ParseInteger(std::wstring_view text) {
    const std::string digits = ToXml(text);
    Integer value{};
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (error == std::errc::result_out_of_range)
        throw _com_error(DISP_E_OVERFLOW);
    if (error != std::errc() || *end != 0)
        throw _com_error(DISP_E_TYPEMISMATCH);
    return value;
}

DATE ParseDay(std::wstring_view text) try {
    if (text.size() < kDayLength)
        return 0;
    const SYSTEMTIME day{.wYear = ParseInteger<WORD>(text.substr(0, 4)),
                         .wMonth = ParseInteger<WORD>(text.substr(4, 2)),
                         .wDay = ParseInteger<WORD>(text.substr(6, 2))};
    DATE date = 0;
    return SystemTimeToVariantTime(&day, &date) ? date : 0;
} catch (const _com_error&) {
    return 0;
}

} // namespace

void TXMLElement::AppendAttribute(std::wstring_view name, const Variant& value) {
    xmlSetNsProp(m_node, nullptr, XmlChars(ToXmlName(name)), XmlChars(ToXml(value.AsText())));
}

void TXMLElement::AppendAttributeEx(std::wstring_view name, std::wstring_view text) {
    if (!name.empty() && !text.empty())
        AppendAttribute(name, text);
}

std::unique_ptr<TXMLAttribute> TXMLElement::FindAttribute(std::wstring_view name) const {
    xmlNode* attribute = Attribute(name);
    return attribute ? std::make_unique<TXMLAttribute>(m_tree, attribute) : nullptr;
}

std::wstring TXMLElement::GetAttributeValueEx(std::wstring_view name) const {
    const xmlNode* attribute = Attribute(name);
    return attribute ? WholeText(attribute) : std::wstring();
}

void TXMLElement::RemoveAttribute(std::wstring_view name) {
    if (xmlNode* attribute = Attribute(name))
        m_tree->Remove(attribute);
}

int TXMLElement::AttrCount() const {
    int count = 0;
    for (const xmlAttr* attribute = m_node->properties; attribute; attribute = attribute->next)
        ++count;
    return count;
}

_xmlNode* TXMLElement::Attribute(std::wstring_view name) const {
    return reinterpret_cast<xmlNode*>(xmlHasProp(m_node, XmlChars(ToXml(name))));
}

bool TXMLField::IsEmpty() const {
    return WholeText(m_node).empty();
}

std::string_view TXMLField::Utf8Text() const {
    const xmlNode* value = m_node->children;
    const bool hasText = value && value->type != XML_ELEMENT_NODE && value->content;
    return hasText ? reinterpret_cast<const char*>(value->content) : std::string_view();
}

std::wstring TXMLField::AsString() const {
    return Platform::FromUtf8(Utf8Text());
}

void TXMLField::SetAsString(std::wstring_view text) {
    SetUtf8Text(ToXml(text));
}

void TXMLField::SetUtf8Text(const std::string& content) {
    xmlNode* value = m_node->children;
    if (value && value->type != XML_ELEMENT_NODE) {
        xmlNodeSetContent(value, XmlChars(content));
        return;
    }

    xmlNode* const parent = value ? value : m_node;
    while (parent->children)
        m_tree->Remove(parent->children);
    xmlAddChild(parent, xmlNewDocText(parent->doc, XmlChars(content)));
}

std::int32_t TXMLField::AsInteger() const {
    return IsEmpty() ? 0 : ParseInteger<std::int32_t>(AsString());
}

void TXMLField::SetAsInteger(std::int32_t value) {
    SetAsInt64(value);
}

std::int64_t TXMLField::AsInt64() const {
    return IsEmpty() ? 0 : ParseInteger<std::int64_t>(AsString());
}

void TXMLField::SetAsInt64(std::int64_t value) {
    SetAsString(std::to_wstring(value));
}

double TXMLField::AsFloat() const {
    return IsEmpty() ? 0 : Variant(AsString()).As(VT_R8).dblVal;
}

void TXMLField::SetAsFloat(double value) {
    SetAsString(Variant(value).AsText());
}

DATE TXMLField::AsDateTime() const {
    return ParseDay(AsString());
}

void TXMLField::SetAsDateTime(DATE value) {
    SYSTEMTIME time;
    if (!VariantTimeToSystemTime(value, &time))
        throw _com_error(DISP_E_OVERFLOW);
    wchar_t text[kDayLength + 1];
    std::swprintf(text, std::size(text), L"%04d%02d%02d", time.wYear, time.wMonth, time.wDay);
    SetAsString(text);
}

std::string TXMLField::AsBase64() const {
    return DecodeBase64(ToXml(AsString()));
}

void TXMLField::SetAsBase64(std::string_view bytes) {
    const std::string text = EncodeBase64(bytes);
    SetAsString(std::wstring(text.begin(), text.end()));
}

std::unique_ptr<TXMLObject> TXMLObject::AppendNode(std::wstring_view tag) {
    return std::make_unique<TXMLObject>(m_tree, AppendElement(tag));
}

std::unique_ptr<TXMLField> TXMLObject::AppendField(std::wstring_view tag) {
    return std::make_unique<TXMLField>(m_tree, AppendElement(tag));
}

std::unique_ptr<TXMLCData> TXMLObject::AppendCData(std::wstring_view data) {
    const std::string content = ToXml(data);
    xmlNode* node = xmlNewCDataBlock(m_node->doc, XmlChars(content), static_cast<int>(content.size()));
    return std::make_unique<TXMLCData>(m_tree, Append(node));
}

std::unique_ptr<TXMLComment> TXMLObject::AppendComment(std::wstring_view comment) {
    if (comment.find(L"--") != comment.npos || comment.ends_with(L'-'))
        throw std::invalid_argument("the comment would end too early");
    return std::make_unique<TXMLComment>(m_tree, Append(xmlNewDocComment(m_node->doc, XmlChars(ToXml(comment)))));
}

void TXMLObject::AppendFieldEx(std::wstring_view tag, std::wstring_view text) {
    if (!tag.empty() && !text.empty())
        AppendField(tag)->SetAsString(text);
}

std::unique_ptr<TXMLObject> TXMLObject::FindChild(std::wstring_view name) const {
    xmlNode* child = FindElement(m_node->children, name);
    return child ? std::make_unique<TXMLObject>(m_tree, child) : nullptr;
}

bool TXMLObject::IsChildExists(std::wstring_view name) const {
    return FindElement(m_node->children, name) != nullptr;
}

void TXMLObject::RemoveChild(std::wstring_view name) {
    xmlNode* child = FindElement(m_node->children, name);
    if (!child)
        return;
    if (child == m_current)
        m_current = child->prev;
    m_tree->Remove(child);
}

std::wstring TXMLObject::GetFieldValueEx(std::wstring_view name) const {
    xmlNode* child = FindElement(m_node->children, name);
    while (child && !child->children)
        child = FindElement(child->next, name);
    return child ? TXMLField(m_tree, child).AsString() : std::wstring();
}

std::unique_ptr<TXMLItem> TXMLObject::Next() {
    xmlNode* next = m_current ? m_current->next : m_node->children;
    if (!next)
        return nullptr;
    m_current = next;
    return CreateObjectFromNode(m_tree, next);
}

bool TXMLObject::IsNamed(std::wstring_view name) const {
    return m_node->type == XML_ELEMENT_NODE && HasName(m_node, name);
}

void TXMLObject::Condense(std::unique_ptr<XmlEssence> essence) {
    m_current = nullptr;
    m_tree->Condense(m_node, std::move(essence));
}

std::unique_ptr<XmlEssence> TXMLObject::TakeEssence() {
    return m_tree->TakeEssence(m_node);
}

int TXMLObject::ChildCount() const {
    int count = 0;
    for (const xmlNode* child = m_node->children; child; child = child->next)
        ++count;
    return count;
}

std::unique_ptr<TXMLItem> TXMLObject::GetChild(int index) const {
    if (index < 0)
        return nullptr;
    xmlNode* child = m_node->children;
    while (child && index-- > 0)
        child = child->next;
    return child ? CreateObjectFromNode(m_tree, child) : nullptr;
}

_xmlNode* TXMLObject::Append(_xmlNode* child) {
    if (!child)
        throw std::bad_alloc();
    return xmlAddChild(m_node, child);
}

_xmlNode* TXMLObject::AppendElement(std::wstring_view tag) {
    return Append(xmlNewDocNode(m_node->doc, nullptr, XmlChars(ToXmlName(tag)), nullptr));
}
