#pragma once

#include "ui/frame/tooltips/EmbeddedToolTipInfo.h"

#include <memory>

/// A control that lives on the surface of the map window, without a window of its own. Coordinates are that window's.
class IEmbeddedControl {
public:
    virtual ~IEmbeddedControl() = default;

    virtual void Draw(HDC dc) = 0;
    /// True when the control has consumed the map window's message.
    virtual bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual SIZE GetSize() const = 0;
    /// Follows its model; called at each idle turn.
    virtual void UpdateState() = 0;
    /// Of the top left corner.
    virtual void SetPosition(int x, int y) = 0;
    /// Null when it has no tip for the point.
    virtual std::unique_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) = 0;
};

/// An embedded control that grows while its panel is expanded.
class IExpandableEmbeddedControl {
public:
    virtual void SetExpanded(bool expanded) = 0;
    /// Asked, with the pointer's position, before the panel expands or collapses.
    virtual bool CanChangeExpansion(int x, int y, bool expand) = 0;

protected:
    ~IExpandableEmbeddedControl() = default;
};

/// The panel that holds an embedded control.
class IEmbeddedCallback {
public:
    virtual void Relayout() = 0;
    virtual void Invalidate() = 0;
    virtual void SetCapture(IEmbeddedControl& control, bool capture) = 0;
    virtual bool HasCapture(const IEmbeddedControl& control) const = 0;

protected:
    ~IEmbeddedCallback() = default;
};
