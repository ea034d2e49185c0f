#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"

#include <cstdint>

class DirectoryTransport;

/// The card of a line of public transport, a row of "ctr_route". It begins collapsed, and unfolds into the line's key
/// stops and its trips, each of which unfolds into its stops.
ComPtr<VeskCore::IDirectoryViewCellController> CreateRouteLineCell(DirectoryTransport& directory, std::uint32_t route);
