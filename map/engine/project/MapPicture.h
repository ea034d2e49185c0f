#pragma once

#include "map/engine/device/JQMapDevice.h"
#include "map/engine/project/IJQMapProject.h"

namespace jqMap {

/// A project drawn into memory, without a view or a window.
class MapPicture {
public:
    /// Starts with the whole map in view. The project must outlive the picture.
    MapPicture(IJQMapProject& project, SIZE size);

    void Show(tagGeoPoint centre, int scale);
    void Draw(bool antialias);

    JQMapDevice& GetDevice() { return m_device; }
    HDC GetDC() const { return m_device.GetDC(); }

private:
    IJQMapProject& m_project;
    JQMapDevice m_device;
};

} // namespace jqMap
