#include "core/drawing/LoadImage.h"

#include "platform/drawing/pictures/AnyFormat.h"

std::shared_ptr<fipWinImage> LoadImageFromMemory(Tesvil::byte_span bytes, bool takeIconsMask) {
    fipWinImage picture = Platform::ReadPicture(bytes, takeIconsMask);
    return picture.isValid() ? std::make_shared<fipWinImage>(std::move(picture)) : nullptr;
}

std::optional<std::vector<std::shared_ptr<fipWinImage>>> LoadImagePagesFromMemory(Tesvil::byte_span bytes) {
    if (Platform::FormatOf(bytes) == Platform::PictureFormat::Unknown)
        return std::nullopt;
    std::vector<std::shared_ptr<fipWinImage>> pages;
    for (fipWinImage& page : Platform::ReadPages(bytes))
        pages.push_back(std::make_shared<fipWinImage>(std::move(page)));
    return pages;
}
