#pragma once

#include "map/engine/project/IJQObject.h"

#include <map>

namespace jqMap {

/// What the project description says of one field of a table.
struct FieldsInfo : IJQObject {
    void Load(const XmlNode& node, IJQObjectFactory& factory) override;

    bool visible = true;
    std::string tableReference;
    std::string name;
};

/// What the project description says of one table.
class TableInfo : public IJQObject {
public:
    explicit TableInfo(IJQMapProject& project) : m_project(project) {}

    void Load(const XmlNode& node, IJQObjectFactory& factory) override;

    const std::string& GetCode() const { return m_code; }
    const std::string& GetNameField() const { return m_nameField; }
    /// Null for a field that is not described.
    const FieldsInfo* FindField(const std::string& name) const;

private:
    void LoadField(const XmlNode& node, IJQObjectFactory& factory);

    IJQMapProject& m_project;
    std::string m_code;
    std::string m_nameField;
    std::map<std::string, FieldsInfo> m_fields;
};

} // namespace jqMap
