#pragma once

#include "api/idl/Rasters.h"
#include "platform/objects/ComPtr.h"

#include <vector>

/// Makes objects of the API from the picture resources of a module. Without a type, a number means the "PNG" resource,
/// or else the bitmap resource.
class ResourceRasterLoader {
public:
    explicit ResourceRasterLoader(HMODULE module = nullptr) : m_module(module) {}

    /// Null, and an error in the log, when the resource is missing or no picture.
    ComPtr<VeskCore::IRaster> CreateRaster(int id, const wchar_t* type = nullptr) const;

    /// Those of the pictures that there are, in this order.
    ComPtr<VeskCore::IRasterBag> CreateRasterBag(const std::vector<int>& ids, const wchar_t* type = nullptr) const;

private:
    HMODULE m_module;
};

/// The loader of the program's own pictures.
ResourceRasterLoader& GetDefaultRasterLoader();
