#pragma once

#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/LabelMetrics.h"

#include <map>
#include <string_view>
#include <vector>

namespace jqMap {

class IJQDevice;
class IJQMapProject;

struct LabelStyle {
    int textCode;
    int rank;
    int pointReach; ///< of the symbol under which a point's name goes, in tenths of a millimetre
    bool raised;    ///< an area's name lies on its roof
};

/// Decides which names appear and draws them. Lines are named along their course at regular distances, areas in their
/// middle, points under their symbol; annotation parts are drawn as they stand.
///
/// Names belong to the map, not to the picture: their places follow from the shapes and the scale alone, and a name is
/// left out exactly when a stronger one wants its place, whether that one is in view or not. So panning moves none.
class LabelLayout {
public:
    explicit LabelLayout(IJQMapProject& project) : m_project(project) {}

    /// Starts a picture.
    void Begin(IJQDevice& device);
    int GetScale() const { return m_scale; }
    /// The objects that meet this rectangle can decide on a name in view.
    const GeoRect& GetSearchRect() const { return m_searchRect; }
    /// The text is in the map data's code page. It and the object must live until Draw.
    void Add(const GeoObject& object, std::string_view text, const LabelStyle& style);
    void Draw(IJQDevice& device);

private:
    /// The room that a label takes: a turned rectangle, in map units.
    struct Box {
        double Reach(GeoDoublePoint direction) const;
        bool Overlaps(const Box& other) const;

        GeoDoublePoint centre;
        GeoDoublePoint axis;
        double halfWidth;
        double halfHeight;
    };

    struct Label {
        Box box;
        std::string_view text;
        LabelStyle style;
        std::uint32_t objectId;
        GeoChain path = {};  ///< empty for a level label
        double distance = 0; ///< of the text's middle along the path
        bool hidden = false;
    };

    struct Annotation {
        const GeoComplex* part;
        std::string_view text;
        int textCode;
    };

    const LabelMetrics& MetricsOf(int textCode);
    void AddAlong(const GeoComplex& line, Label label);
    void AddLevel(const GeoObject& object, Label label);
    void HideOverlapped();
    void DrawAlong(IJQDevice& device, const Label& label);
    void DrawLevel(IJQDevice& device, const Label& label);
    void DrawAnnotation(IJQDevice& device, const Annotation& annotation);

    IJQMapProject& m_project;
    std::map<int, LabelMetrics> m_metrics;
    int m_scale = 0;
    double m_unitsPerPixel = 1;
    GeoRect m_visibleRect;
    GeoRect m_searchRect;
    std::vector<Label> m_labels;
    std::vector<Annotation> m_annotations;
};

} // namespace jqMap
