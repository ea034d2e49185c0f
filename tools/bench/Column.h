#pragma once

#include "api/util/values/CriteriaSet.h"
#include "app/view/BaseViewThreadContext.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryPane.h"
#include "platform/windows/TestDrive.h"
#include "tools/bench/CityReference.h"
#include "ui/frame/VeskBaseViewFrame.h"

namespace Bench {

/// The side column of a frame that fills the screen. Each action ends when its cards are painted; the map's picture
/// follows, unmeasured.
class Column {
public:
    explicit Column(const City& city) : m_context(ReferenceTo(city).Get()) {
        m_context.OpenView();
        MoveWindow(Frame().Handle(), 0, 0, 1920, 1080, TRUE);
        Frame().ActivateFrame();
        m_context.GetDirectoryCollection().SetAnimationEnabled(false);
        Rest();
    }

    void Search(const wchar_t* criterion, const Variant& value) {
        const auto criteria = VeskUtil::CreateCriteriaSet();
        Tell(criteria, &VeskCore::ICriteriaSet::put_Criterion, criterion, value);
        m_context.GetDirectoryCollection().Search(criteria, {}, {});
        UpdateWindow(Grid());
    }

    void Send(UINT message, WPARAM wParam) {
        SendMessageW(Grid(), message, wParam, 0);
        UpdateWindow(Grid());
    }

    /// Of the list's first cell, which is the block of filters unless a text was sought.
    void FollowLink(const wchar_t* link) {
        using Controller = VeskCore::IDirectoryHTMLViewCellController;
        Tell(Page().GetCells()->at(0).As<Controller>(), &Controller::OnLink, link);
        UpdateWindow(Grid());
    }

    void Rest() {
        SettleWindows();
        Frame().OnFrameIdle();
    }

    int GetCount() { return Page().GetCount(); }

    BaseViewThreadContext& Context() { return m_context; }

private:
    VeskBaseViewFrame& Frame() const { return *m_context.GetFrame(); }
    DirectoryPage& Page() {
        return dynamic_cast<DirectoryPage&>(*m_context.GetDirectoryCollection().GetPane().GetActivePage());
    }
    HWND Grid() { return Page().GetGrid().Handle(); }

    BaseViewThreadContext m_context;
};

} // namespace Bench
