#pragma once

#define BOOST_ALLOW_DEPRECATED_HEADERS
#include <boost/graph/compressed_sparse_row_graph.hpp>
#include <boost/graph/dijkstra_shortest_paths.hpp>

namespace Bench {

/// The values, by the numbers of the vertices, as the routers' rival wants them.
template <class Value>
auto MapOver(std::vector<Value>& values) {
    return boost::make_iterator_property_map(values.data(), boost::typed_identity_property_map<std::uint32_t>());
}

} // namespace Bench
