#pragma once

namespace jqMap {
class GraphLib;
struct XmlNode;
} // namespace jqMap

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

class Findings;

/// An area that is drawn after houses, streets and the like, and lies over them, hides them or takes their clicks.
void CheckLayerOrder(const jqMap::jqcmp::JQDatabase& map, const jqMap::GraphLib& symbols, const jqMap::XmlNode& project,
                     Findings& findings);

} // namespace Probe
