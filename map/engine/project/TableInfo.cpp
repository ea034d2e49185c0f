#include "map/engine/project/TableInfo.h"

#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"

namespace jqMap {

void FieldsInfo::Load(const XmlNode& node, IJQObjectFactory&) {
    name = GetTextAttribute(node, ProjectSchema::kName);
    visible = GetBoolAttribute(node, ProjectSchema::kVisible, true);
    tableReference = GetTextAttribute(node, ProjectSchema::kTableReference);
}

void TableInfo::Load(const XmlNode& node, IJQObjectFactory& factory) {
    m_code = GetTextAttribute(node, ProjectSchema::kCode);
    m_nameField = GetTextAttribute(node, ProjectSchema::kNameField);
    for (const XmlNode& list : node.children)
        if (list.name == ProjectSchema::kFields)
            for (const XmlNode& child : list.children)
                LoadField(child, factory);
}

void TableInfo::LoadField(const XmlNode& node, IJQObjectFactory& factory) {
    auto object = factory.CreateObject(node.name, m_project);
    if (const auto field = TakeAs<FieldsInfo>(object)) {
        field->Load(node, factory);
        m_fields.emplace(field->name, *field);
    }
}

const FieldsInfo* TableInfo::FindField(const std::string& name) const {
    const auto found = m_fields.find(name);
    return found == m_fields.end() ? nullptr : &found->second;
}

} // namespace jqMap
