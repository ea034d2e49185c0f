#pragma once

#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/device/MemoryBitmap.h"
#include "platform/drawing/Drawing.h"

#include <functional>

namespace jqMap {

/// A device with a 32-bit bitmap of its own. One pass is SetOversampling, Clear, drawing, EndDraw, which switches
/// oversampling off. What is drawn then lies in single-size coordinates over the picture, which stays as fine as it is.
class JQMapDevice : public JQTransformationDevice, public IJQDeviceGraphic {
public:
    /// The ground is what belongs to the map alone, and so moves with it.
    enum class Ground {
        Plain,  ///< It is drawn like all else.
        Moving, ///< What still shows of the last one is taken over, if nothing but the map's place has changed.
        Smooth, ///< It is antialiased, and all else is not. This takes little memory.
    };

    /// Takes the reference's resolution. Without a reference it has the screen's, and no context to draw on.
    JQMapDevice(HDC reference, const IJQMapProject* project, const RECT& rect);
    JQMapDevice(HDC reference, const MapSpace& space, const RECT& rect);
    ~JQMapDevice() override;

    IJQDeviceGraphic* GetGraphic() override { return this; }
    HDC GetDC() const override { return m_dc; }
    void* GetBits() const override;
    void EndDraw() override;

    void SetDeviceRect(const RECT& rect) override;
    double GetSymbolScaleFactor(const SymbolScale& scale) const override;
    void ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale = nullptr) const override;
    void ScalePointByDpi(POINT& result, const POINT& point) override;
    int ToDevicePixels(int tenths) const override;
    int FromDevicePixels(int pixels) const override;

    void SetOversampling(const Oversampling& oversampling);
    void SetAntialiasing(bool on) { SetOversampling({.smooth = on}); }
    /// How the next passes draw the ground. It is plain at first.
    void SetGround(Ground ground) { m_groundMode = ground; }
    /// The map has changed: the next pass takes nothing over.
    void ForgetGround() { m_ground.Forget(); }
    /// Starts a pass: prepares clipping and fills the whole bitmap. Raises std::runtime_error when there can be none.
    void Clear(const GeoRect* area, COLORREF colour);
    /// Whether this pass and the last differ by the map's place alone, and then so may the next.
    bool HasOnlyMoved() const { return m_groundMode == Ground::Moving && m_groundPass.isKept; }
    /// Whether this one takes over what the last has drawn.
    bool ShowsLastGround() const { return !m_groundPass.shown.IsEmpty(); }
    /// Has `draw` draw the ground: perhaps several times, each time with only a part of the picture visible. It answers
    /// whether it has come to the end.
    void DrawGround(const std::function<bool()>& draw);
    /// Gives back the memory that only smooth passes need; the next one takes it anew. Not during a pass.
    void ReleaseSpareMemory();
    void BlitFrom(const MemoryBitmap& source);
    /// Gives the target the device's size first.
    void CopyTo(MemoryBitmap& target) const;
    /// Of the finished bitmap; all zero while there is none.
    const BITMAPINFO& GetBitmapInfo() const { return m_bitmap.GetInfo(); }

private:
    /// What the ground depends on besides its place.
    struct Look {
        double resolution;
        Platform::Fineness fineness;
        SIZE size;
        COLORREF background;
        bool operator==(const Look&) const = default;
    };

    /// The ground that is being drawn.
    struct GroundPass {
        KeptGround shown;           ///< What has been taken over.
        std::vector<RECT> newParts; ///< What has not.
        POINT way{};                ///< How far its hatches have moved.
        bool isSmooth = false;
        bool isKept = false;
    };

    class PartialDrawing;

    const Oversampling& GetOversampling() const { return m_transform.GetOversampling(); }
    void ProvideBitmap(DibSection& bitmap, SIZE size, const char* noMemory, const char* failure);
    void ProvideSmoothBitmap(SIZE size);
    /// Others wait from then on, if the pass has so many pixels that all cores should share them.
    void DrawWaitingShapes() const;
    GroundPass BeginGround(COLORREF background);
    void FillBackground(const RECT& part);
    bool DrawPart(const RECT& part, const std::function<bool()>& draw);
    void KeepDrawnGround();

    HDC m_dc = nullptr;
    HGDIOBJ m_stockBitmap = nullptr;
    DibSection m_bitmap;
    DibSection m_smoothBitmap; ///< Twice as large as the other, or as a part of it.
    Oversampling m_pass;       ///< Of the one being drawn.
    bool m_finished = true;

    Ground m_groundMode = Ground::Plain;
    std::optional<Look> m_look; ///< Of the latest pass.
    DibSection m_groundBitmap;  ///< The memory of the kept ground.
    KeptGround m_ground;        ///< Whole, or nothing.
    GroundPass m_groundPass;
};

} // namespace jqMap
