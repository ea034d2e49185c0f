#include "ui/frame/commands/CommandImageManager.h"

#include "api/util/rasters/Rasters.h"
#include "app/view/BaseViewThreadContext.h"
#include "platform/ribbon/CXTPImageManager.h"

using namespace VeskCore;

namespace {

CXTPImagePtr ImageOf(const ComPtr<IRaster>& raster) {
    const auto picture = VeskUtil::ReadRaster(raster);
    return picture ? CXTPImage::Decode({picture->GetData(), static_cast<std::size_t>(picture->GetDataSize())})
                   : nullptr;
}

} // namespace

std::vector<CXTPImagePtr> ImagesOf(IUnknown* icon) {
    std::vector<CXTPImagePtr> images;
    for (const ComPtr<IRaster>& raster : VeskUtil::RastersOf(icon))
        if (CXTPImagePtr image = ImageOf(raster))
            images.push_back(std::move(image));
    std::ranges::stable_sort(images, {}, [](const CXTPImagePtr& image) { return image->GetSize().cx; });
    return images;
}

CommandImageManager::CommandImageManager(BaseViewThreadContext& context)
    : m_images(context.GetFrame() ? &context.GetImageManager() : nullptr) {}

bool CommandImageManager::SetIcon(UINT id, IUnknown* icon) {
    if (!m_images)
        return false;
    const std::vector<CXTPImagePtr> images = ImagesOf(icon);
    m_images->RemoveIcon(id);
    for (const CXTPImagePtr& image : images)
        m_images->SetIcon(id, image);
    return !images.empty();
}

void CommandImageManager::AddIconResource(UINT id, UINT resource) {
    if (m_images)
        m_images->SetIcon(id, nullptr, resource);
}

void CommandImageManager::RemoveIcon(UINT id) {
    if (m_images)
        m_images->RemoveIcon(id);
}
