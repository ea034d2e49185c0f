#pragma once

#include "platform/windows/controls/Control.h"

namespace Platform {

/// A control whose content may be larger than its client area. It keeps the window's scroll bars, and follows them and
/// the wheel. Scrolling is by pixels.
class ScrollingControl : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    enum class Bars { Never, WhenNeeded, AlwaysVertical };

    /// How far a step of the wheel or the bar scrolls.
    virtual int RowHeight() const = 0;
    virtual Bars WantedBars() const { return Bars::WhenNeeded; }

    /// May change the client area, and so send WM_SIZE.
    void SetContentSize(SIZE size);

    /// The content's point at the top left corner of the client area.
    POINT Offset() const { return m_offset; }
    void ScrollTo(POINT offset);

    /// Scrolls as little as is needed to show this stretch of the content; its top, when it is too high.
    void Reveal(int top, int bottom);

    /// Where an arrow, Page Up, Page Down, Home or End leads from a row, which may be -1; nothing for other keys.
    std::optional<int> RowAfterKey(WPARAM key, int row, int count) const;

private:
    void UpdateBars();
    void OnBar(int bar, int request);
    bool ScrollBy(int distance);

    SIZE m_content{};
    POINT m_offset{};
};

} // namespace Platform
