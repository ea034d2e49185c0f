#pragma once

#include "platform/ribbon/CXTPCommandBars.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/CXTPControlComboBox.h"
#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/ribbon/CXTPRibbonBar.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>
#include <map>

/// An active window at (0, 0) with a ribbon of one empty tab, and under it a view that has the focus.
class TestRibbon : public testing::Test {
protected:
    using Commands = std::vector<UINT>;

    struct Bars : CXTPCommandBars {
        using CXTPCommandBars::CXTPCommandBars;
        std::optional<CommandState> GetCommandState(UINT id) override;
        void OnCommandFailed(std::exception_ptr) noexcept override { ++failures; }

        std::map<UINT, CommandState> states;
        int failures = 0;
    };

    struct Ribbon : CXTPRibbonBar {
        void OnControlContextMenu(CXTPControl& control, POINT point) override { onContextMenu(control, point); }
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

        std::function<void(CXTPControl&, POINT)> onContextMenu = [](CXTPControl&, POINT) {};
        int paints = 0;
    };

    static constexpr POINT kInView{300, 600};

    TestRibbon();

    CXTPRibbonTab& AddTab(const std::wstring& caption);

    /// To the last tab.
    CXTPRibbonGroup& AddGroup(const std::wstring& caption);

    template <class Control = CXTPControlButton, class... Arguments>
    static Control& Add(CXTPControls& controls, UINT id, const std::wstring& caption, GroupCell cell = {},
                        Arguments... arguments) {
        Control& control = controls.Add(MakeControl<Control>(arguments...));
        control.SetID(id);
        control.SetCaption(caption);
        control.SetCell(std::move(cell));
        return control;
    }

    /// A plain square.
    static CXTPImagePtr Icon(int side);

    CXTPPopupBar& ApplicationMenu() { return *m_ribbon.GetApplicationButton().GetCommandBar(); }

    /// The drop-down that hangs from the ribbon; throws when none does.
    CXTPPopupBar& OpenPopup();

    POINT MiddleOf(const CXTPControl& control);
    void Click(const CXTPControl& control, MouseButton button = MouseButton::Left);
    void TapKeys(std::initializer_list<int> keys);
    void Resize(int width);
    void Idle();

    TestDrive m_drive;
    Commands m_commands;
    int m_viewClicks = 0;
    int m_viewKeys = 0;
    CXTPPaintManager m_paint;
    CallbackWindow m_frame;
    CallbackWindow m_view;
    Bars m_bars;
    Ribbon m_ribbon;

private:
    LRESULT OnFrameMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT OnViewMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
};
