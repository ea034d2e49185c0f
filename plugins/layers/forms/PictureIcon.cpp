#include "plugins/layers/forms/PictureIcon.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/PictureFile.h"

namespace LumoLayer {
namespace {

SIZE SizeOf(HICON icon) {
    ICONINFO parts{};
    BITMAP shape{};
    if (GetIconInfo(icon, &parts)) {
        GetObjectW(parts.hbmColor, sizeof shape, &shape);
        DeleteObject(parts.hbmColor);
        DeleteObject(parts.hbmMask);
    }
    return {shape.bmWidth, shape.bmHeight};
}

} // namespace

PictureIcon::PictureIcon(const TPicture& picture, SIZE most) {
    if (!picture)
        return;
    const std::span bytes(reinterpret_cast<const BYTE*>(picture->data()), picture->size());
    if (const HICON icon = Platform::CreateIconFromPictureFile(bytes, most)) {
        m_icon.reset(icon, DestroyIcon);
        m_size = SizeOf(icon);
    }
}

void PictureIcon::Draw(HDC dc, const RECT& area) const {
    DrawIconEx(dc, (area.left + area.right - m_size.cx) / 2, (area.top + area.bottom - m_size.cy) / 2, Get(), 0, 0, 0,
               nullptr, DI_NORMAL);
}

} // namespace LumoLayer
