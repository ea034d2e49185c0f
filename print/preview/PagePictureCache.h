#pragma once

#include "core/drawing/OffscreenDC.h"
#include "core/drawing/OwnedMetafile.h"

#include <functional>
#include <memory>

/// A page as it will lie on its sheet. It is drawn sharply at any size, and from a picture again at the same one.
class PagePictureCache {
public:
    /// `print` gets a context like that of the printer. What it throws is logged: the page goes as far as that.
    PagePictureCache(HDC printer, const std::function<void(HDC)>& print);

    /// In pixels of the printer, whose origin is the corner of the printable area.
    const RECT& GetSheet() const { return m_sheet; }

    void Draw(HDC dc, const RECT& place);

private:
    RECT m_sheet;
    OwnedMetafile m_recording;
    std::unique_ptr<OffscreenDC> m_picture; ///< As it was drawn last.
};
