#pragma once

#include "platform/drawing/DeviceContexts.h"
#include "platform/system/FreeWith.h"

#include <memory>

/// A device context that is deleted with its owner.
using OwnedDC = std::unique_ptr<std::remove_pointer_t<HDC>, Platform::FreeWith<DeleteDC>>;
