#pragma once

#include "app/view/CommonFrame.h"
#include "update/client/VeskUpdateClient.h"

class VeskUpdateMainView;

/// The update centre's window, which always has the size of the page that it shows. It cannot be closed while a package
/// is being installed. The client owns the object, which outlives its window.
class VeskUpdateFrame final : public CommonFrame {
public:
    struct Callbacks {
        /// Once, when the window is being destroyed.
        std::function<void()> closed;
        /// Where the user left the window.
        std::function<void(POINT)> rememberPosition;
    };

    VeskUpdateFrame(VeskUpdateContext& context, UpdateCentreActions actions, Callbacks callbacks);
    ~VeskUpdateFrame() override;

    /// Where it was last, or else in the middle of the city's frame; the place is stored there. The window shows with
    /// its first page.
    bool CreateAndShow(std::optional<POINT>& position);

    /// The download page while something runs, or if it is asked for; else the list.
    void Open(bool showDownloads);
    bool IsShowingPage() const;
    bool IsMainPageVisible() const;

    void FitToContent(SIZE size);

private:
    struct State;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    VeskUpdateContext& m_context;
    std::unique_ptr<State> m_state;
};
