#include "tools/samplecity/map/ProjectDescription.h"

#include "map/engine/data/MapText.h"
#include "map/engine/device/TGraphObject.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"

#include <sstream>

namespace SampleCity {
namespace {

namespace Schema = jqMap::ProjectSchema;
using jqMap::ToMapText;
using jqMap::XmlNode;

/// Leaves a 0 out: the attribute is then absent, or inherited.
void SetNumber(XmlNode& node, const char* attribute, int value) {
    if (value != 0)
        node.attributes[attribute] = std::to_string(value);
}

void SetFlag(XmlNode& node, const char* attribute, bool value) {
    node.attributes[attribute] = value ? "true" : "false";
}

void SetScales(XmlNode& node, const char* nearest, const char* farthest, Scales scales) {
    SetNumber(node, nearest, scales.nearest);
    SetNumber(node, farthest, scales.farthest);
}

void DescribeSymbols(XmlNode& node, const LayerStyle& style) {
    const bool has[jqMap::kSymbolKindCount] = {style.point.has_value(), style.line.has_value(), style.area.has_value(),
                                               style.label.has_value()};
    for (int kind = 0; kind < jqMap::kSymbolKindCount; ++kind)
        SetNumber(node, Schema::kSymbolCodes[kind], has[kind] ? style.layer.id : 0);
    SetNumber(node, Schema::kReferenceScale, style.growth.reference);
    SetScales(node, Schema::kSymbolMinScale, Schema::kSymbolMaxScale, style.growth.limits);
    if (style.selectionOnly)
        SetFlag(node, Schema::kSelectionOnly, true);
    if (style.raisedUpTo != 0)
        SetFlag(node, Schema::kPseudo3D, true);
    SetNumber(node, Schema::kPseudo3DMaxScale, style.raisedUpTo);
}

void DescribeLabel(XmlNode& node, const LabelLook& label) {
    node.attributes[Schema::kLabelField] = label.field;
    SetScales(node, Schema::kLabelMinScale, Schema::kLabelMaxScale, label.scales);
    SetNumber(node, Schema::kLabelRank, label.rank);
}

XmlNode DescribeLayer(const LayerStyle& style) {
    constexpr const char* kElements[] = {Schema::kLayer, Schema::kRasterLayer, Schema::kLogoLayer};
    XmlNode node{kElements[static_cast<int>(style.kind)], {{Schema::kName, ToMapText(style.name)}}};
    SetNumber(node, Schema::kId, style.layer.id);
    if (!style.layer.code.empty())
        node.attributes[Schema::kCode] = style.layer.code;
    if (!style.legendIcon.empty())
        node.attributes[Schema::kLegendIconPath] = style.legendIcon;
    SetFlag(node, Schema::kVisible, style.visible);
    SetFlag(node, Schema::kSelectable, style.selectable);
    SetScales(node, Schema::kMinScale, Schema::kMaxScale, style.scales);
    DescribeSymbols(node, style);
    if (style.label)
        DescribeLabel(node, *style.label);
    std::ranges::transform(style.nested, std::back_inserter(node.children), DescribeLayer);
    return node;
}

XmlNode DescribeTable(const TableDescription& table) {
    XmlNode fields{Schema::kFields};
    for (const MapField& field : table.fields)
        SetFlag(fields.children.emplace_back(XmlNode{Schema::kField, {{Schema::kName, field.name}}}), Schema::kVisible,
                !field.title.empty());
    XmlNode node{Schema::kTable, {{Schema::kCode, table.code}}, {fields}};
    if (!table.fields.empty())
        node.attributes[Schema::kNameField] = table.fields.front().name;
    return node;
}

} // namespace

std::string DescribeProject(std::wstring_view name, const std::vector<TableDescription>& tables,
                            const std::vector<LayerStyle>& layers) {
    std::ostringstream background;
    background << std::hex << kBackgroundColour;
    XmlNode root{Schema::kProject,
                 {{Schema::kName, ToMapText(name)},
                  {Schema::kStartScale, std::to_string(kStartScale)},
                  {Schema::kXAxis, "2"},
                  {Schema::kYAxis, "4"},
                  {Schema::kUnitFactor, "0.01"},
                  {Schema::kBackground, background.str()}}};
    std::ranges::transform(tables, std::back_inserter(root.children), DescribeTable);
    std::ranges::transform(layers, std::back_inserter(root.children), DescribeLayer);
    return jqMap::FormatProjectXml(root);
}

} // namespace SampleCity
