#pragma once

#include "map/engine/geometry/GeoRect.h"
#include "map/view/tools/JQToolBase.h"

namespace jqMap {

/// Marks the part of the map that is to be printed, in the proportions of the default printer's page. A drag draws a
/// new frame; inside the frame it moves it, and at its lower right corner it sizes it.
class JQToolPrint : public JQToolBase {
public:
    explicit JQToolPrint(IJQMapView& view);

    std::wstring GetName() const override { return L"PRINT"; }
    bool OnActivate(bool active) override;
    bool Reset() override;
    bool OnLButtonDown(POINT point, UINT keys) override;
    bool OnMButtonDown(POINT, UINT) override { return false; }
    bool OnSetCursor(UINT hitTest, UINT mouseMessage) override;
    void Draw(IJQDevice& device) override;

    /// Empty until one has been drawn.
    const GeoRect& GetFrameRect() const { return m_frameRect; }
    /// Asks for the printer's page, A4 without a printer; only the first time.
    void InitPageProportions();
    /// A ratio other than 0 overrides the page's.
    void SetFixedRatio(double ratio) { m_fixedRatio = ratio; }
    /// Width / height on the screen.
    double GetAspectRatio() const;
    /// A rectangle of that ratio at (left, top) that keeps the greater of the two sizes; none when both are 0.
    void FitFrameRect(RECT& result, int left, int top, int width, int height) const;

private:
    enum class Grip { Outside, Inside, Corner };

    bool HasVerticalXAxis() const;
    SIZE GetPageSize() const;
    RECT GetFrameOnScreen() const;
    Grip GripAt(POINT point) const;
    bool Track(POINT press);

    GeoRect m_frameRect;
    RECT m_frameScreenRect{}; ///< while it is tracked
    bool m_tracking = false;
    SIZE m_frameSize{16000, 20000}; ///< along the map's axes
    bool m_proportionsReady = false;
    double m_fixedRatio = 0;
};

} // namespace jqMap
