#pragma once

#include "app/view/BaseViewThreadContext.h"
#include "map/ui/MapView.h"
#include "map/view/ViewGeometry.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowParts.h"
#include "tools/bench/CityReference.h"
#include "ui/frame/VeskBaseViewFrame.h"

#include <cstdlib>

namespace Bench {

/// The city in the program's frame of that size.
class RealWindow {
public:
    RealWindow(const City& city, SIZE size) : RealWindow(ReferenceTo(city).Get(), size) {}

    RealWindow(VeskCore::IBaseReference* base, SIZE size) : m_context(base) {
        unsetenv("DISPLAY");
        m_context.OpenView();
        MoveWindow(Frame().Handle(), 0, 0, size.cx, size.cy, TRUE);
        Frame().ActivateFrame();
        Idle();
    }

    BaseViewThreadContext& Context() { return m_context; }
    VeskBaseViewFrame& Frame() const { return *m_context.GetFrame(); }
    MapView& Map() const { return m_context.GetMapView(); }

    /// What the application's loop does after each message.
    void Idle() {
        drive.Settle();
        Frame().OnFrameIdle();
        drive.Settle();
    }

    void MoveMouse(POINT point) {
        drive.MoveMouse(point);
        Idle();
    }

    /// On the screen: the middle of a part of the map window.
    POINT Find(std::wstring_view tag) const {
        WindowParts parts;
        SendMessageW(Map().Handle(), WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
        const auto part = std::ranges::find(parts, tag, &WindowPart::tag);
        if (part == parts.end())
            throw std::runtime_error("the map window has no " + WideToAnsi(tag));
        POINT middle = jqMap::CentreOf(part->rect);
        ClientToScreen(Map().Handle(), &middle);
        return middle;
    }

    TestDrive drive;

private:
    BaseViewThreadContext m_context;
};

} // namespace Bench
