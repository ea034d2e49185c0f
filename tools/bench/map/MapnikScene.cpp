#include "tools/bench/map/MapnikScene.h"

// How the library itself was built.
#define BIGINT
#define MAPNIK_THREADSAFE
#define HAVE_PNG

#include <mapnik/agg_renderer.hpp>
#include <mapnik/feature_factory.hpp>
#include <mapnik/font_engine_freetype.hpp>
#include <mapnik/image_util.hpp>
#include <mapnik/layer.hpp>
#include <mapnik/load_map.hpp>
#include <mapnik/map.hpp>
#include <mapnik/memory_datasource.hpp>
#include <mapnik/unicode.hpp>

namespace Bench {
namespace {

namespace geometry = mapnik::geometry;

constexpr char kFontFolder[] = "/usr/share/fonts/truetype/liberation";

/// Mapnik's y grows northwards.
template <class Points>
Points PointsOf(const jqMap::GeoComplex& part) {
    Points points;
    for (const jqMap::tagGeoPoint point : part.GetPoints())
        points.emplace_back(point.x, -point.y);
    return points;
}

geometry::geometry<double> PolygonsOf(const jqMap::GeoObject& shape) {
    geometry::multi_polygon<double> polygons;
    for (const jqMap::GeoComplex& part : shape.GetParts()) {
        auto ring = PointsOf<geometry::linear_ring<double>>(part);
        if (part.GetOrientation() == jqMap::kHoleRing && !polygons.empty())
            polygons.back().add_hole(std::move(ring));
        else
            polygons.emplace_back().set_exterior_ring(std::move(ring));
    }
    if (polygons.size() == 1)
        return std::move(polygons.front());
    return polygons;
}

/// In the sample map only areas have several parts.
geometry::geometry<double> GeometryOf(const jqMap::GeoObject& shape) {
    const jqMap::GeoComplex& first = shape.GetPart(0);
    switch (first.GetType()) {
    case jqMap::kPartRing: return PolygonsOf(shape);
    case jqMap::kPartPolyline: return PointsOf<geometry::line_string<double>>(first);
    default: return geometry::point<double>(first.x1, -first.y1);
    }
}

mapnik::datasource_ptr SourceOf(const std::vector<MapnikScene::Feature>& features) {
    mapnik::parameters parameters;
    parameters["type"] = "memory";
    parameters["bbox_check"] = false;
    const auto source = std::make_shared<mapnik::memory_datasource>(parameters);
    const auto context = std::make_shared<mapnik::context_type>();
    context->push("label");
    context->push("height");
    const mapnik::transcoder utf8("utf-8");
    for (const auto& [shape, label] : features) {
        const mapnik::feature_ptr feature = mapnik::feature_factory::create(context, shape->GetObjectId());
        feature->set_geometry(GeometryOf(*shape));
        feature->put("label", utf8.transcode(label.c_str()));
        feature->put("height", double(shape->GetPart(0).GetHeight()));
        source->push(feature);
    }
    return source;
}

std::string StylesOf(const std::string& background, const std::vector<MapnikScene::Layer>& layers) {
    std::string xml = "<Map background-color='" + background + "'>";
    for (std::size_t index = 0; index < layers.size(); ++index)
        xml += "<Style name='" + std::to_string(index) + "'><Rule>" + layers[index].symbolizers + "</Rule></Style>";
    return xml + "</Map>";
}

} // namespace

struct MapnikScene::State {
    mapnik::Map map;
    mapnik::image_rgba8 image;
};

MapnikScene::MapnikScene(int width, int height, const jqMap::GeoRect& view, const std::string& background,
                         const std::vector<Layer>& layers)
    : m_state(new State{{width, height}, {width, height}}) {
    static const bool hasFonts = mapnik::freetype_engine::register_fonts(kFontFolder);
    if (!hasFonts)
        throw std::runtime_error(std::string("no fonts in ") + kFontFolder);
    mapnik::Map& map = m_state->map;
    mapnik::load_map_string(map, StylesOf(background, layers), true);
    for (std::size_t index = 0; index < layers.size(); ++index) {
        mapnik::layer layer(std::to_string(index), map.srs());
        layer.add_style(layer.name());
        layer.set_datasource(SourceOf(layers[index].features));
        map.add_layer(std::move(layer));
    }
    map.zoom_to_box({double(view.x1), -double(view.y2), double(view.x2), -double(view.y1)});
}

MapnikScene::~MapnikScene() = default;

void MapnikScene::Render() {
    mapnik::agg_renderer<mapnik::image_rgba8>(m_state->map, m_state->image).apply();
}

void MapnikScene::SavePng(const std::string& path) const {
    mapnik::save_to_file(m_state->image, path, "png32");
}

} // namespace Bench
