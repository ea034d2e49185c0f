#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"

class DirectoryTransport;

/// The "tr_type" of the table "ad_tr_blocks".
enum class TransportAdvertType { Car = 1, PublicTransport = 2 };

/// The next of the type's adverts, which take turns from search to search and from run to run. Null in a city that has
/// none of the type.
ComPtr<VeskCore::IDirectoryViewCellController> CreateTransportAdvertCell(DirectoryTransport& directory,
                                                                         TransportAdvertType type);
