#pragma once

#include "api/util/commands/Commands.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/Conversion.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

#include <gmock/gmock.h>

/// A command whose state the test sets, and which counts its runs.
class TestCommand : public VeskUtil::VisibleStateCommandBase {
public:
    TestCommand(const std::wstring& tag, std::wstring placementCode, ComPtr<IUnknown> icon = nullptr) {
        Init(std::move(placementCode), tag, tag, {}, std::move(icon));
    }

    IUnknown* Unknown() { return static_cast<VeskCore::ICommandAction*>(this); }

    int runs = 0;
    bool available = true;
    bool enabled = true;
    bool checked = false;

private:
    void Execute() override { ++runs; }
    bool IsAvailable() const override { return available; }
    bool IsEnabled() const override { return enabled; }
    bool IsChecked() const override { return checked; }
};

/// The sample town in its frame, at the screen's corner. All is inline, so that the tests of the folders above can use
/// it too.
class FrameFixture : public testing::Test {
protected:
    FrameFixture() { Open(); }

    /// In place of the view that is open.
    void Open() {
        context.reset();
        context = std::make_unique<BaseViewThreadContext>(AnsiToWide(Testing::SampleTownPath().string()));
        context->OpenView();
        MoveWindow(Frame().Handle(), 0, 0, 1024, 768, TRUE);
        Frame().ActivateFrame();
        Idle();
    }

    VeskBaseViewFrame& Frame() const { return *context->GetFrame(); }
    VeskMainRibbonBar& Ribbon() const { return context->GetMainRibbonBar(); }

    /// What the application's loop does when the queue has run empty.
    void Idle() {
        drive.Settle();
        Frame().OnFrameIdle();
        drive.Settle();
    }

    void Click(const CXTPControl& control) {
        const RECT rect = control.GetScreenRect();
        drive.Click({(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
        drive.Advance(GetDoubleClickTime() + 1);
        Idle();
    }

    static RECT RectOf(HWND window) {
        RECT rect{};
        GetWindowRect(window, &rect);
        return rect;
    }

    TestDrive drive;
    std::unique_ptr<BaseViewThreadContext> context;
};
