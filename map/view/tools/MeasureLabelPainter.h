#pragma once

#include "map/engine/device/JQRaster.h"
#include "platform/drawing/Text.h"

#include <string_view>

namespace jqMap {

class IJQDevice;
class IJQMapView;

/// "999 м" or "1.00 км" after the prefix, for a length in centimetres.
std::wstring FormatDistance(std::wstring_view prefix, double length);

/// Draws the labels of a measured line, and makes the cursor that tells its length.
class MeasureLabelPainter {
public:
    explicit MeasureLabelPainter(IJQMapView& view);
    MeasureLabelPainter(const MeasureLabelPainter&) = delete;
    MeasureLabelPainter& operator=(const MeasureLabelPainter&) = delete;
    ~MeasureLabelPainter();

    /// With the vertex marker; the last label also has the mark that deletes its vertex.
    void DrawLabel(IJQDevice& device, POINT vertex, double length, bool last);
    /// Without either, and as large on paper as it is on the screen.
    void DrawOutputLabel(IJQDevice& device, POINT vertex, double length) const;
    /// Where the delete mark was drawn last.
    const RECT& GetDeleteMarkRect() const { return m_deleteMarkRect; }

    /// Good until the next call that asks for another text. Null when it cannot be made.
    HCURSOR GetCursor(double total, double segment);

private:
    HCURSOR CreateLengthCursor(const std::wstring& text) const;

    IJQMapView& m_view;
    LOGFONTW m_font{};
    std::shared_ptr<JQRaster> m_pointer;
    std::shared_ptr<JQRaster> m_marker;
    std::shared_ptr<JQRaster> m_deleteMark;
    RECT m_deleteMarkRect{};
    std::wstring m_cursorText;
    HCURSOR m_cursor = nullptr;
};

} // namespace jqMap
