#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/html/layout/Box.h"
#include "platform/html/layout/Lengths.h"
#include "platform/html/paint/Picture.h"

namespace Platform::Html {

Picture* ReplacedBox::FindPicture() const {
    const std::string* url = Source().Attribute("src");
    return url ? m_container.FindPicture(*url) : nullptr;
}

/// A side that is not given keeps the picture's proportions.
SIZE ReplacedBox::UsedSize(int available) const {
    const auto given = [&](const litehtml::css_length& length) -> std::optional<int> {
        if (length.is_predefined() || (IsPercentage(length) && m_container.measuring))
            return std::nullopt;
        return length.calc_percent(available);
    };
    const Picture* picture = FindPicture();
    const SIZE own = picture ? picture->Size() : SIZE{};
    int height = 0;
    const bool hasHeight = get_predefined_height(height);

    int width = given(m_css_width).value_or(hasHeight && picture ? MulDiv(height, own.cx, own.cy) : own.cx);
    width = std::clamp(std::min(width, given(m_css_max_width).value_or(width)), 0, kFarthestCoordinate);
    if (!hasHeight)
        height = picture ? MulDiv(width, own.cy, own.cx) : 0;
    return {width, std::clamp(height, 0, kFarthestCoordinate)};
}

int ReplacedBox::render(int x, int y, int maxWidth, bool) {
    m_container.Spend(1);
    calc_outlines(maxWidth);
    const SIZE size = UsedSize(maxWidth);
    m_pos = {x, y, size.cx, size.cy};
    calc_auto_margins(maxWidth);
    m_pos.move_to(x + content_margins_left(), y + content_margins_top());
    return width();
}

void ReplacedBox::get_content_size(litehtml::size& size, int maxWidth) {
    const SIZE used = UsedSize(maxWidth);
    size.width = used.cx;
    size.height = used.cy;
}

void ReplacedBox::DrawContent(const RECT& area) {
    if (Picture* picture = FindPicture()) {
        m_container.painter->Stretch(*picture, area);
    } else if (IsCheckBox(Source()) && Source().Attribute("checked")) {
        const auto at = [&](int tenthsX, int tenthsY) {
            return POINT{area.left + Width(area) * tenthsX / 10, area.top + Height(area) * tenthsY / 10};
        };
        m_container.painter->Stroke({at(2, 5), at(4, 8), at(9, 3)}, get_color("color", true));
    }
}

} // namespace Platform::Html
