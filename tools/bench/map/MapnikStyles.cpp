#include "tools/bench/map/MapnikStyles.h"

#include "core/text/Utf8.h"
#include "map/engine/project/JQFeatureLayerImpl.h"
#include "map/engine/project/JQMapProjectImpl.h"

namespace Bench {
namespace {

using namespace jqMap;
using Layer = MapnikScene::Layer;

std::string Css(COLORREF colour) {
    char text[sizeof "#RRGGBB"];
    std::snprintf(text, sizeof text, "#%02X%02X%02X", GetRValue(colour), GetGValue(colour), GetBValue(colour));
    return text;
}

std::string Stroke(COLORREF colour, int width, const std::string& more = {}) {
    const std::string round = width > 2 ? "stroke-linecap='round' stroke-linejoin='round' " : "";
    return "<LineSymbolizer clip='true' stroke='" + Css(colour) + "' stroke-width='" + std::to_string(width) + "' " +
           round + more + "/>";
}

class Translator {
public:
    Translator(IJQMapProject& project, IJQDevice& device)
        : m_project(project), m_device(device), m_scale(device.GetTransform()->GetScale()) {}

    void AddShapes(JQFeatureLayerImpl& top) {
        std::vector<Layer> casings, rest;
        for (const FeatureStyle* style : top.GetStyles()) {
            if (!style->GetLayer().IsShownAt(m_scale) || style->IsSelectionOnly())
                continue;
            const auto features = FeaturesOf(top, *style, false);
            if (style->HasSymbolKind(kAreaSymbol))
                rest.push_back({AreaOf(*style), features});
            if (style->HasSymbolKind(kLineSymbol)) {
                casings.push_back({CasingOf(*style), features});
                rest.push_back({LineOf(*style, style->GetSymbolCode(kLineSymbol)), features});
            }
            if (style->HasSymbolKind(kPointSymbol))
                rest.push_back({"<DotSymbolizer fill='#4A8AD0' width='12' height='12'/>", features});
        }
        std::ranges::move(casings, std::back_inserter(m_layers));
        std::ranges::move(rest, std::back_inserter(m_layers));
    }

    void AddLabels(JQFeatureLayerImpl& top) {
        for (const FeatureStyle* style : top.GetStyles()) {
            if (!style->GetLayer().IsShownAt(m_scale) || !style->IsLabelVisibleAtScale(m_scale))
                continue;
            auto features = FeaturesOf(top, *style, true);
            if (!features.empty())
                m_labels.emplace(style->GetLabelRank(), Layer{TextOf(*style, *features.front().shape), features});
        }
    }

    /// Mapnik gives a place to the first label that wants it.
    std::vector<Layer> Finish() {
        for (auto& [rank, layer] : m_labels)
            m_layers.push_back(std::move(layer));
        std::erase_if(m_layers, [](const Layer& layer) { return layer.symbolizers.empty() || layer.features.empty(); });
        return std::move(m_layers);
    }

private:
    const TGraphObject& Symbol(SymbolKind kind, int code) const { return m_project.GetGraphLib().Find(kind, code); }

    std::vector<MapnikScene::Feature> FeaturesOf(JQFeatureLayerImpl& top, const FeatureStyle& style,
                                                 bool labelled) const {
        jqcmp::JQDBTable& table = *m_project.GetDatabase().FindTable(top.GetTableName());
        const int field = table.FindField(style.GetLabelField());
        std::vector<MapnikScene::Feature> features;
        top.QueryObjects(VisibleRectOf(m_device), [&](const GeoObject& object) {
            if (object.GetLayerCode() != style.GetLayer().GetId())
                return;
            const std::string label = labelled ? WideToUtf8(GetFieldText(table, object.GetObjectId(), field)) : "";
            if (!labelled || !label.empty())
                features.push_back({&object, label});
        });
        return features;
    }

    int WidthOf(const FeatureStyle& style, const EdgedLineSymbol& line) const {
        SymbolScale scale = style.GetSymbolScale();
        scale.scale = m_scale;
        return m_device.GetGraphLibScale()->ScaleLengthAtLeastOne(line.GetPen().lopnWidth.x, &scale);
    }

    std::string CasingOf(const FeatureStyle& style) const {
        const EdgedLineSymbol& line = Symbol(kLineSymbol, style.GetSymbolCode(kLineSymbol)).GetLineSymbol();
        return line.HasEdge() ? Stroke(line.GetEdge().colour, WidthOf(style, line) + 2) : "";
    }

    std::string LineOf(const FeatureStyle& style, int code) const {
        const EdgedLineSymbol& line = Symbol(kLineSymbol, code).GetLineSymbol();
        switch (line.GetPen().lopnStyle) {
        case PS_NULL: return "";
        case PS_SOLID: return Stroke(line.GetPen().lopnColor, WidthOf(style, line));
        case EdgedLineSymbol::kPictureStyle: return Stroke(RGB(255, 255, 255), 2, "stroke-dasharray='12,12'");
        default: return Stroke(line.GetPen().lopnColor, 1, "stroke-dasharray='3,3'");
        }
    }

    std::string AreaOf(const FeatureStyle& style) const {
        const TGraphObject& area = Symbol(kAreaSymbol, style.GetSymbolCode(kAreaSymbol));
        const AreaFill& fill = area.GetAreaSymbol().GetFill();
        const std::string colour = Css(fill.brush.lbColor);
        if (area.GetSecondPicture())
            return "";
        if (style.GetLayer().IsRaised(m_device))
            return "<BuildingSymbolizer fill='" + colour + "' height='[height]'/>";
        return "<PolygonSymbolizer clip='true' fill='" + colour + "'/>" + LineOf(style, fill.outlineCode);
    }

    std::string TextOf(const FeatureStyle& style, const GeoObject& sample) const {
        const EdgedFontSymbol& text = Symbol(kTextSymbol, style.GetSymbolCode(kTextSymbol)).GetFontSymbol();
        const LOGFONTW font = text.GetScaledFont(*m_device.GetGraphLibScale());
        const std::string face = font.lfWeight >= FW_BOLD ? "Bold" : font.lfItalic ? "Italic" : "Regular";
        const std::string halo =
            text.HasEdge() ? "halo-rasterizer='fast' halo-radius='1' halo-fill='" + Css(text.GetEdge().colour) + "' "
                           : "";
        const std::string place =
            sample.GetPart(0).GetType() == kPartPolyline ? "placement='line' spacing='430'" : "wrap-width='130'";
        return "<TextSymbolizer face-name='Liberation Sans " + face + "' size='" + std::to_string(-font.lfHeight) +
               "' fill='" + Css(text.GetTextColor()) + "' " + halo + place + ">[label]</TextSymbolizer>";
    }

    IJQMapProject& m_project;
    IJQDevice& m_device;
    int m_scale;
    std::vector<Layer> m_layers;
    std::multimap<int, Layer, std::greater<>> m_labels;
};

} // namespace

std::unique_ptr<MapnikScene> TranslateForMapnik(IJQMapProject& project, IJQDevice& device, int width, int height,
                                                bool withLabels) {
    Translator translator(project, device);
    for (const auto& layer : project.GetLayers()) {
        auto* top = dynamic_cast<JQFeatureLayerImpl*>(layer.get());
        if (top)
            translator.AddShapes(*top);
        if (top && withLabels)
            translator.AddLabels(*top);
    }
    return std::make_unique<MapnikScene>(width, height, VisibleRectOf(device), Css(project.GetParam(kParamBackground)),
                                         translator.Finish());
}

} // namespace Bench
