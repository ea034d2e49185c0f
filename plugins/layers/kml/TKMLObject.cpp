#include "plugins/layers/kml/TKMLObject.h"

#include "plugins/layers/kml/TKMLMapping.h"

namespace LumoLayer {

void TKMLObject::ReadNode(TXMLObject& item) {
    Id = item.GetAttributeValueEx(L"id");
    LoadFromXML(item);
}

void TKMLObject::WriteNode(TXMLObject& parent, std::wstring_view tagName) {
    const auto element = parent.AppendNode(tagName);
    element->AppendAttributeEx(L"id", Id);
    SaveToXML(*element);
}

void TKMLObject::LoadFromXML(TXMLObject& element) {
    TKMLMapping xml(TKMLMapping::Way::Load, *this, element);
    Map(xml);
}

void TKMLObject::SaveToXML(TXMLObject& element) {
    TKMLMapping xml(TKMLMapping::Way::Save, *this, element);
    Map(xml);
}

} // namespace LumoLayer
