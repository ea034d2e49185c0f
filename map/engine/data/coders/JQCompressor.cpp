#include "map/engine/data/coders/JQCompressor.h"

#include "map/engine/data/MapText.h"
#include "map/engine/data/coders/JQIntegerCompressor.h"
#include "map/engine/data/coders/JQShapeCompressor.h"
#include "map/engine/data/coders/JQTextCompressor.h"

namespace jqMap::jqcmp {

std::unique_ptr<JQCompressor> CreateCompressor(std::string_view name, int version) {
    if (SameMapName(name, kIntegerCoder))
        return std::make_unique<JQIntegerCompressor>();
    if (SameMapName(name, kWordCoder))
        return std::make_unique<JQChWordCompressor>();
    if (SameMapName(name, kCharCoder))
        return std::make_unique<JQCharStringCompressor>();
    if (SameMapName(name, kShapeCoder))
        return std::make_unique<JQShapeCompressor>(version);
    return nullptr;
}

} // namespace jqMap::jqcmp
