#pragma once

#include "platform/text/LetterCase.h"
#include "plugins/layers/kml/CoordinatesText.h"
#include "plugins/layers/kml/SharedText.h"
#include "plugins/layers/kml/TKMLObject.h"

#include <functional>
#include <vector>

namespace LumoLayer {

/// The way between an object and its element. A class names its content once, and this reads it or writes it.
class TKMLMapping {
public:
    /// Loads the object.
    TKMLMapping(TKMLObject& object, TXMLObject& element) : m_object(object), m_element(&element) {}
    /// Saves it.
    TKMLMapping(TKMLObject& object, XmlWriter& writer) : m_object(object), m_writer(&writer) {}
    TKMLMapping(const TKMLMapping&) = delete;
    TKMLMapping& operator=(const TKMLMapping&) = delete;

    bool IsLoading() const { return !m_writer; }

    struct Named {
        std::wstring_view name;
        std::wstring& value;
    };

    /// Child elements that hold a text each.
    void Texts(std::initializer_list<Named> texts);
    void Text(std::wstring_view name, std::wstring& value) { Texts({{name, value}}); }
    void Text(std::wstring_view name, SharedText& value);
    /// The same for one that most objects lack: it is null then.
    void RareText(std::wstring_view name, std::unique_ptr<std::wstring>& value);
    /// The last element of the name counts, not the first one with a content.
    void LastText(std::wstring_view name, std::wstring& value);
    /// Written as a CDATA section, also when it is empty.
    void CData(std::wstring_view name, std::wstring& value);

    void Attributes(std::initializer_list<Named> attributes);
    /// The element's own text.
    void Content(std::wstring& value);
    void Content(std::vector<TKMLCoordinate>& tuples);

    /// A child element that has no object of its own. It is written with the first value in it, or always.
    void Group(std::wstring_view name, const std::function<void(TKMLMapping& group)>& content, bool isAlways = false);

    template <class Kind>
    void Object(std::unique_ptr<Kind>& part, std::wstring_view name = Kind::kTagName) {
        if (!IsLoading())
            return Write(part.get(), name);
        part = nullptr;
        Read<Kind>(part, name);
    }

    /// The first of these kinds for which there is an element.
    template <class... Kinds, class Base>
    requires(sizeof...(Kinds) > 1) void AnyObject(std::unique_ptr<Base>& part) {
        if (!IsLoading())
            return Write(part.get(), part ? part->GetTagName() : L"");
        part = nullptr;
        (Read<Kinds>(part, Kinds::kTagName) || ...);
    }

    /// All elements of these kinds, in the file's order.
    template <class... Kinds, class Base>
    requires(sizeof...(Kinds) > 0) void List(std::vector<std::unique_ptr<Base>>& list) {
        if (!IsLoading()) {
            for (const auto& object : list)
                Write(object.get(), object->GetTagName());
            return;
        }
        list.clear();
        ForEachChild([&](TXMLObject* child) {
            if (auto object = child ? Make<Base, Kinds...>(*child) : nullptr) {
                object->Owner = &m_object;
                list.push_back(std::move(object));
            }
        });
    }

    /// Reads an element that is one of these kinds; null for any other.
    template <class Base, class... Kinds>
    static std::unique_ptr<Base> Make(TXMLObject& element) {
        std::unique_ptr<Base> made;
        const auto make = [&]<class Kind>(std::type_identity<Kind>) {
            const bool isKind = element.IsNamed(Kind::kTagName);
            if (isKind)
                made = ReadElement<Kind>(element);
            return isKind;
        };
        (make(std::type_identity<Kinds>()) || ...);
        return made;
    }

    /// While loading; null for a child that is no element.
    void ForEachChild(const std::function<void(TXMLObject* child)>& visit);

    /// While loading; null when there is none.
    std::unique_ptr<TXMLObject> FindChild(std::wstring_view name) const;

private:
    TKMLMapping(TKMLMapping& outer, std::wstring_view name);

    template <class Kind>
    static std::unique_ptr<Kind> ReadElement(TXMLObject& element) {
        if (auto essence = element.TakeEssence()) // of an element of this kind
            return std::unique_ptr<Kind>(dynamic_cast<Kind*>(essence.release()));
        auto made = std::make_unique<Kind>();
        made->ReadNode(element);
        return made;
    }

    template <class Kind, class Base>
    bool Read(std::unique_ptr<Base>& part, std::wstring_view name) {
        const auto child = FindChild(name);
        if (!child)
            return false;
        part = ReadElement<Kind>(*child);
        part->Owner = &m_object;
        return true;
    }

    void Write(TKMLObject* object, std::wstring_view name);
    XmlWriter& Target();

    TKMLObject& m_object;
    /// While loading; null for a group that the file lacks.
    TXMLObject* m_element = nullptr;
    /// While saving, or null.
    XmlWriter* m_writer = nullptr;

    // Of a group only.
    TKMLMapping* m_outer = nullptr;
    std::wstring_view m_name;
    std::unique_ptr<TXMLObject> m_own;
    bool m_isBegun = false;
};

} // namespace LumoLayer
