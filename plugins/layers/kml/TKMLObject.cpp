#include "plugins/layers/kml/TKMLObject.h"

#include "plugins/layers/kml/TKMLMapping.h"

namespace LumoLayer {

void TKMLObject::ReadNode(TXMLObject& item) {
    Id = item.GetAttributeValueEx(L"id");
    LoadFromXML(item);
}

void TKMLObject::WriteNode(XmlWriter& xml, std::wstring_view tagName) {
    xml.Begin(tagName);
    if (!Id.empty())
        xml.AddAttribute(L"id", Id);
    SaveToXML(xml);
    xml.End();
}

void TKMLObject::LoadFromXML(TXMLObject& element) {
    TKMLMapping xml(*this, element);
    Map(xml);
}

void TKMLObject::SaveToXML(XmlWriter& xml) {
    TKMLMapping mapping(*this, xml);
    Map(mapping);
}

} // namespace LumoLayer
