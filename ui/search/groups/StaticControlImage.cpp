#include "ui/search/groups/StaticControlImage.h"

#include <limits>

CXTPImagePtr StaticControlImage::GetPicture() const {
    return GetImage(std::numeric_limits<int>::max());
}

SIZE StaticControlImage::GetSize(HDC) const {
    const CXTPImagePtr picture = GetPicture();
    return picture ? picture->GetSize() : SIZE{};
}

void StaticControlImage::Draw(HDC dc) const {
    const CXTPImagePtr picture = GetPicture();
    if (!picture)
        return;

    RECT rect = GetRect();
    rect.bottom = std::min(rect.bottom, rect.top + picture->GetSize().cy);
    picture->Draw(dc, rect);
}
