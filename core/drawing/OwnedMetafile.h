#pragma once

#include "platform/drawing/Metafiles.h"
#include "platform/system/FreeWith.h"

#include <memory>

/// A recorded drawing that is deleted with its owner.
using OwnedMetafile = std::unique_ptr<std::remove_pointer_t<HENHMETAFILE>, Platform::FreeWith<DeleteEnhMetaFile>>;
