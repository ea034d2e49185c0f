#pragma once

#include "map/engine/device/MemoryBitmap.h"
#include "map/engine/project/IJQMapLayer.h"

#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace jqMap {

/// What is drawn at points. Its colours are multiplied by their alpha.
class MarkerPicture {
public:
    /// The columns from `left` to before `right`.
    struct Stretch {
        int left = 0;
        int right = 0;
    };

    explicit MarkerPicture(std::unique_ptr<const MemoryBitmap> bitmap);

    SIZE GetSize() const { return {m_bitmap->GetWidth(), m_bitmap->GetHeight()}; }
    /// For each row, from the top, the longest stretch of opaque pixels.
    const std::vector<Stretch>& GetOpaqueRows() const { return m_opaqueRows; }
    void Draw(HDC dc, const RECT& place) const;

private:
    std::unique_ptr<const MemoryBitmap> m_bitmap;
    std::vector<Stretch> m_opaqueRows;
};

/// Markers and their texts, each of which lies over those before it. They are gathered first and drawn together, so
/// that those which others hide can be left out: of hundreds of thousands in sight only a few thousand show.
class MarkerPile {
public:
    using DrawText = std::function<RECT(IJQDevice&)>;

    /// The device must outlive it.
    explicit MarkerPile(IJQDevice& device) : m_device(device) {}

    IJQDevice& GetDevice() const { return m_device; }

    // Places are in the device's pixels.
    void AddPicture(std::shared_ptr<const MarkerPicture> picture, const RECT& place);
    /// Nothing of the text may lie outside the place. The function answers what it covers.
    void AddText(const RECT& place, DrawText draw);

    /// Leaves the pile empty.
    void Draw();
    /// What the drawn ones cover, in the order of drawing.
    const std::vector<RECT>& GetPlaces() const { return m_places; }

private:
    class Cover;

    struct Item {
        RECT place;
        std::shared_ptr<const MarkerPicture> picture; ///< null for the next text
    };

    std::vector<bool> FindHidden() const;

    IJQDevice& m_device;
    std::deque<Item> m_items;
    std::vector<DrawText> m_texts;
    std::vector<RECT> m_places;
};

/// A layer that may lie in one pile with its neighbours.
class IPilingLayer {
public:
    /// Draws the pile before anything that doesn't go into it.
    virtual void Draw(MarkerPile& pile, DrawTarget target) = 0;

protected:
    ~IPilingLayer() = default;
};

} // namespace jqMap
