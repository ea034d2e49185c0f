#pragma once

#include "platform/objects/ComPtr.h"

#include <string>

class City;

namespace VeskCore {
struct IRasterSet;
}

/// The pictures of routes, for cards, the map and dialogs; transport/TransportRasterSet.cpp lists their names. Two
/// kinds are made when first asked for: "vesk:small_bubble" or "vesk:bubble" followed by letters is that marker with
/// the letters on it, and a name followed by "$" is the picture tinted in the map's colour of highlighting. What cards
/// print is there for paper too (kPaperPicture). A view has one set, which RouteSearchState::GetTransportRasterSet
/// hands out.
ComPtr<VeskCore::IRasterSet> CreateTransportRasterSet(City& city);

/// The name of the picture of a type of public transport.
std::wstring MakeTransportTypeImageName(int transportType);
