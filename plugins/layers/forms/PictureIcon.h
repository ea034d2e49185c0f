#pragma once

#include "platform/drawing/Icons.h"
#include "plugins/layers/api/JQRasters.h"

namespace LumoLayer {

/// A picture that is ready to be drawn. Copies share it.
class PictureIcon {
public:
    PictureIcon() = default;
    /// A larger picture is made smaller, in its proportions; a smaller one stands in the middle. Empty for no picture,
    /// and for one that can't be read.
    PictureIcon(const TPicture& picture, SIZE size);

    explicit operator bool() const { return m_icon != nullptr; }
    HICON Get() const { return m_icon.get(); }

    /// In the middle of the area.
    void Draw(HDC dc, const RECT& area) const;

private:
    std::shared_ptr<std::remove_pointer_t<HICON>> m_icon;
    SIZE m_size{};
};

} // namespace LumoLayer
