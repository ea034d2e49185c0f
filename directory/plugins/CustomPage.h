#pragma once

#include "api/idl/Directory.h"
#include "directory/pane/PanePage.h"

/// A page that a plug-in fills with a window of its own, which is asked for when the page is first shown.
class CustomPage final : public PanePage {
public:
    CustomPage(DirectoryPane& pane, const ComPtr<VeskCore::ICustomPage>& page) : PanePage(pane, page) {}

    /// A page that gives no window stays empty, and is asked again the next time.
    void Show(bool shown) override;
    void Close() override;

private:
    void CreateControl();
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    ComPtr<VeskCore::ICustomPageControl> m_control;
    HWND m_window = nullptr;
};
