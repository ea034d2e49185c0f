#pragma once

#include "plugins/layers/kml/TKMLFeature.h"

namespace LumoLayer {

// A place mark with several shapes stands for as many objects. In a file they are one mark for as long as they differ
// in nothing but their shapes: so their texts, which may be long, are there only once.

/// The uid of an object of the mark that has this one. So each object keeps its own, wherever the mark is split.
constexpr std::uint64_t UidOfShape(std::uint64_t mark, std::size_t shape) {
    return mark + shape * 0x9E3779B97F4A7C15; // far apart, as new ones are
}

/// Gives the mark the shape of the next object, if both are of one mark.
bool JoinShapes(TKMLFeature& mark, TKMLFeature& next);

/// Undoes all that. The marks share their texts.
std::vector<std::unique_ptr<TKMLFeature>> SplitShapes(std::unique_ptr<TKMLFeature> feature);

} // namespace LumoLayer
