#pragma once

#include "tools/samplecity/map/LayerIds.h"
#include "tools/samplecity/model/City.h"
#include "tools/samplecity/pictures/Canvas.h"

#include <optional>

// Sizes are tenths of a millimetre, of which a pixel has 2.65. Scales are denominators.

namespace SampleCity {

constexpr Colour kBackgroundColour = 0xEAF0DF;
constexpr int kStartScale = 10'000;

/// A limit of 0 is none.
struct Scales {
    int nearest = 0;
    int farthest = 0;
};

enum class Stroke { Solid, Dashed, Sleepers };

struct LineLook {
    Colour colour = 0;
    int width = 0;
    std::optional<Colour> casing;
    Stroke stroke = Stroke::Solid;
};

enum class Fill { Solid, Hollow, Hatched, Trees };

struct AreaLook {
    Colour colour = 0;
    std::optional<LineLook> outline;
    Fill fill = Fill::Solid;
    /// Of the hatching.
    Colour ink = 0;
};

enum class Sign { Stop, Train, Star };

struct PointLook {
    Sign sign = Sign::Star;
    Colour colour = 0;
};

enum class Face { Plain, Bold, Italic };

struct LabelLook {
    const char* field = kNameField;
    Scales scales;
    /// Of two labels that would overlap the higher rank stays.
    int rank = 0;
    /// The size of the font, in pixels.
    int size = 0;
    Colour colour = 0;
    Face face = Face::Plain;
    std::optional<Colour> halo;
};

/// Symbols have their nominal size at the reference scale and follow the map within the limits.
struct Growth {
    int reference = 0;
    Scales limits;
};

enum class LayerKind { Features, Markers, Logos };

/// A layer and its symbols. They are its own: in the graphic library each has the layer's id as its code.
struct LayerStyle {
    MapLayer layer;
    std::wstring name;
    LayerKind kind = LayerKind::Features;
    Scales scales;
    bool visible = true;
    bool selectable = false;
    /// Its shapes show only while they are selected.
    bool selectionOnly = false;
    /// Its areas are raised up to this scale; 0 for never.
    int raisedUpTo = 0;
    std::string legendIcon;
    Growth growth;
    std::optional<PointLook> point;
    std::optional<LineLook> line;
    std::optional<AreaLook> area;
    std::optional<LabelLook> label;
    std::vector<LayerStyle> nested;
};

/// The whole look of the map, in drawing order.
std::vector<LayerStyle> StyleLayers(const City& city);

} // namespace SampleCity
