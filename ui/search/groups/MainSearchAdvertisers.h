#pragma once

#include "platform/objects/ComPtr.h"
#include "platform/objects/Unknown.h"

/// A toggle for the main search group, made like a plug-in's: while it is on, only advertisers are found.
ComPtr<IUnknown> CreateMainSearchAdvertisers();
