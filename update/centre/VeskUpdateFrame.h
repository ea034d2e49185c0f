#pragma once

#include "app/view/CommonFrame.h"
#include "update/client/VeskUpdateClient.h"

class VeskUpdateMainView;

/// The update centre's window, which has the size of the page that it shows, or what the screen has room for. It cannot
/// be closed while a package is being installed. The client owns the object, which outlives its window.
class VeskUpdateFrame final : public CommonFrame {
public:
    struct Callbacks {
        /// Once, when the window is being destroyed; the object must live on until the message loop's next turn.
        std::function<void()> closed;
        /// Where the user left the window.
        std::function<void(POINT)> rememberPosition;
    };

    VeskUpdateFrame(VeskUpdateContext& context, UpdateCentreActions actions, Callbacks callbacks);
    ~VeskUpdateFrame() override;

    /// Where it was last, or else in the middle of the city's frame; the place is stored there. The window shows with
    /// its first page.
    bool CreateAndShow(std::optional<POINT>& position);

    /// The page of downloads, or else the list.
    void Open(bool showDownloads);
    bool IsShowingPage() const;
    bool IsMainPageVisible() const;

    // For the view

    void FitToContent(SIZE size);
    void EnableClose(bool enable) { m_closeEnabled = enable; }

private:
    bool PreTranslateMessage(MSG& message) override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    /// The window's place with that corner, or as near as it fits.
    RECT FitAt(POINT corner) const;
    /// Whether the frame may go on closing.
    bool OnClose(bool isExit);

    VeskUpdateContext& m_context;
    Callbacks m_callbacks;
    std::unique_ptr<VeskUpdateMainView> m_view;
    SIZE m_contentSize{};
    bool m_closeEnabled = true;
};
