#include "api/util/rasters/ResourceRasterLoader.h"

#include "api/util/ApiCall.h"
#include "api/util/rasters/Rasters.h"
#include "core/log/Log.h"

using namespace VeskCore;

ComPtr<IRaster> ResourceRasterLoader::CreateRaster(int id, const wchar_t* type) const try {
    return CreateRasterFromResource(m_module, id, type);
} catch (const std::runtime_error& error) {
    VeskLog::Log<VeskLog::ERROR>(L"ResourceRasterLoader") << "picture " << id << ": " << error.what();
    return nullptr;
}

ComPtr<IRasterBag> ResourceRasterLoader::CreateRasterBag(const std::vector<int>& ids, const wchar_t* type) const {
    const auto bag = VeskUtil::CreateRasterBag();
    for (const int id : ids)
        if (const auto raster = CreateRaster(id, type))
            Tell(bag, &IRasterBag::Add, raster);
    return bag;
}

ResourceRasterLoader& GetDefaultRasterLoader() {
    static ResourceRasterLoader loader;
    return loader;
}
