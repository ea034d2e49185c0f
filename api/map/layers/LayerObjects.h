#pragma once

#include "api/idl/Map.h"

#include <boost/multi_index/member.hpp>
#include <boost/multi_index/ordered_index.hpp>
#include <boost/multi_index_container.hpp>

namespace jqMap {
class IJQMapLayer;
}

/// A layer of the map, and what it is to the plug-in API.
struct LayerEntry {
    ComPtr<VeskCore::ILayer> object;
    std::wstring tag;
    std::wstring placementCode = {};
    /// It is not one of the city's own.
    bool added = false;
    jqMap::IJQMapLayer* layer = nullptr;
    /// Tells the object from others.
    IUnknown* identity = object.As<IUnknown>().Get();
};

template <class Key, Key LayerEntry::*kMember>
using LayerIndex =
    boost::multi_index::ordered_non_unique<boost::multi_index::member<LayerEntry, Key, kMember>, std::less<>>;

/// Entries that are found by any of three keys, since plug-ins add tens of thousands of layers.
struct LayerObjects
    : boost::multi_index_container<LayerEntry,
                                   boost::multi_index::indexed_by<LayerIndex<jqMap::IJQMapLayer*, &LayerEntry::layer>,
                                                                  LayerIndex<IUnknown*, &LayerEntry::identity>,
                                                                  LayerIndex<std::wstring, &LayerEntry::tag>>> {
    enum { kByLayer, kByIdentity, kByTag };

    /// Null when there is none.
    template <int kIndex>
    const LayerEntry* Find(const auto& key) const {
        const auto& index = get<kIndex>();
        const auto found = index.find(key);
        return found == index.end() ? nullptr : &*found;
    }
};
