#pragma once

#include "plugins/shared/xml/TXMLObject.h"
#include "plugins/shared/xml/XmlWriter.h"

namespace LumoLayer {

class TKMLMapping;

/// An element of a KML file with its values, as the texts that stand in the file. An empty text is no value, and is not
/// written. Objects own their parts, which are null where the file has none; Get... makes the missing part.
class TKMLObject : public XmlEssence {
public:
    TKMLObject() = default;
    TKMLObject(const TKMLObject&) = delete;
    TKMLObject& operator=(const TKMLObject&) = delete;

    virtual std::wstring_view GetTagName() const = 0;

    /// Reading replaces all values and parts. Throws _com_error for text between elements that are listed.
    void ReadNode(TXMLObject& item);
    /// Writes an element of that name.
    void WriteNode(XmlWriter& xml, std::wstring_view tagName);

    // The same without the element's own name and "id".
    void LoadFromXML(TXMLObject& element);
    void SaveToXML(XmlWriter& xml);

    /// What it is a part of; null for the root.
    TKMLObject* Owner = nullptr;
    std::wstring Id;

protected:
    /// Tells the element's content, in the order in which it is written.
    virtual void Map(TKMLMapping& xml) = 0;

    template <class Kind>
    std::unique_ptr<Kind> New() {
        auto made = std::make_unique<Kind>();
        made->Owner = this;
        return made;
    }

    template <class Kind, class Slot>
    Slot& Obtain(std::unique_ptr<Slot>& part) {
        if (!part)
            part = New<Kind>();
        return *part;
    }
    template <class Kind>
    Kind& Obtain(std::unique_ptr<Kind>& part) {
        return Obtain<Kind, Kind>(part);
    }

    template <class Kind>
    Kind& Add(auto& list) {
        return static_cast<Kind&>(*list.emplace_back(New<Kind>()));
    }
};

/// An element's name as a template argument.
template <std::size_t Size>
struct TKMLTag {
    consteval TKMLTag(const wchar_t (&name)[Size]) { std::ranges::copy(name, text); }
    wchar_t text[Size] = {};
};

/// The base of a class that stands for the elements of one name.
template <TKMLTag Tag, class Base = TKMLObject>
class TKMLElement : public Base {
public:
    static constexpr std::wstring_view kTagName{Tag.text};
    std::wstring_view GetTagName() const override { return kTagName; }
};

} // namespace LumoLayer
