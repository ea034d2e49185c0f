#include "plugins/layers/forms/PictureIcon.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/PictureFile.h"

namespace LumoLayer {

PictureIcon::PictureIcon(const TPicture& picture, SIZE size) : m_size(size) {
    if (!picture)
        return;
    const std::span bytes(reinterpret_cast<const BYTE*>(picture->data()), picture->size());
    if (const HICON icon = Platform::CreateIconFromPictureFile(bytes, size))
        m_icon.reset(icon, DestroyIcon);
}

void PictureIcon::Draw(HDC dc, const RECT& area) const {
    DrawIconEx(dc, (area.left + area.right - m_size.cx) / 2, (area.top + area.bottom - m_size.cy) / 2, m_icon.get(), 0,
               0, 0, nullptr, DI_NORMAL);
}

} // namespace LumoLayer
