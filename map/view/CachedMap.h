#pragma once

#include "map/engine/device/JQMapDevice.h"

namespace jqMap {

/// The map as a view has last drawn it, and what that picture is worth.
class CachedMap {
public:
    /// Another part of the map is wanted, or the same in another size or quality.
    void OnMoved() { m_worth = std::min(m_worth, Worth::Moved); }
    /// The map itself looks otherwise.
    void OnChanged() { m_worth = Worth::Changed; }
    bool IsCurrent() const { return m_worth >= Worth::Current; }

    /// What comes from now on is not in the picture that the device draws next.
    void BeginDrawing(JQMapDevice& device);
    /// The device has drawn it.
    void Take(const JQMapDevice& device);
    /// Lays it into the device, at least within the area, to be drawn over.
    void PutInto(const JQMapDevice& device, const RECT& area);
    void Release();

    /// Null before the first drawing.
    HDC GetDC() const { return m_picture.GetDC(); }

private:
    enum class Worth {
        Changed, ///< Nothing of it can be used for the next one.
        Moved,   ///< It shows the map as that is, but not as it is wanted.
        Current,
        Untouched, ///< It is current, and the device still holds it with nothing over it.
    };

    MemoryBitmap m_picture;
    Worth m_worth = Worth::Changed;
};

} // namespace jqMap
