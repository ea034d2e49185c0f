#pragma once

#include "map/engine/geometry/GeoObject.h"

#include <memory>
#include <string>
#include <vector>

namespace Bench {

/// One picture as mapnik draws it. Its layers hold just the shapes that the picture needs, already in mapnik's form,
/// so that rendering includes no search, no decoding and no filter.
class MapnikScene {
public:
    struct Feature {
        const jqMap::GeoObject* shape;
        std::string label; ///< UTF-8; the attribute "label". The attribute "height" comes from the shape.
    };

    struct Layer {
        std::string symbolizers; ///< in mapnik's XML
        std::vector<Feature> features;
    };

    MapnikScene(int width, int height, const jqMap::GeoRect& view, const std::string& background,
                const std::vector<Layer>& layers);
    ~MapnikScene();

    void Render();
    void SavePng(const std::string& path) const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

} // namespace Bench
