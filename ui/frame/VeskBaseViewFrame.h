#pragma once

#include "api/util/VeskMessageLoopImitation.h"
#include "app/view/CommonFrame.h"
#include "platform/sync/NamedLock.h"
#include "ui/frame/BannerClick.h"

#include <memory>

class CriteriaLine;
class CXTPImageManager;
class DelayedAction;
class MapView;
class VeskBaseView;
class VeskMainRibbonBar;
class VeskPrintPreview;
struct IUnknown;

namespace XTPExt {
class VeskCommandBars;
}

/// The main window of one city: the ribbon, the criteria line, and under them the base view with side column and map.
/// Its end closes the view. The context owns the object, which outlives the window.
class VeskBaseViewFrame final : public CommonFrame {
public:
    explicit VeskBaseViewFrame(BaseViewThreadContext& context);
    ~VeskBaseViewFrame() override;

    /// Makes the window, hidden, with all that is in it. Throws when that fails, as for a map that cannot be opened.
    void Create();

    /// Where the user left the last one, or a title bar's height beside the frames that are there. False when that was
    /// maximised, or is too far from the screen.
    bool PlaceAsSaved();

    /// The city has been opened and shown. A WM_CLOSE that came before is followed only now.
    void OnShown();

    /// Shows the frame with a ShowWindow command and activates it; -1 restores one that is hidden or minimised.
    void ActivateFrame(int showCommand = -1);
    /// Closes the view without the shut-down dialog.
    void DestroyFrame();

    // The parts. Outside the window's life the first three throw "view is absent".

    VeskBaseView& GetView() const;
    MapView& GetMapView() const;
    CriteriaLine& GetCriteriaLine() const;
    XTPExt::VeskCommandBars& GetCommandBars() const { return *m_commandBars; }
    CXTPImageManager& GetImageManager() const;
    VeskMainRibbonBar& GetRibbonBar() const { return *m_ribbon; }
    VeskPrintPreview& GetPrintPreview() const { return *m_printPreview; }
    VeskMessageLoopImitation& GetMessageLoopImitation() { return m_messageLoop; }

    /// In place of criteria line and base view, or these again. What floats over the view hides too; the tool windows
    /// of the map come back with it.
    void ShowPrintPreview(bool show);

    /// Takes the keyboard from the ribbon and gives it to the base view, or to the print preview.
    void FocusView();

    /// Runs the action from the message loop after the next idle turn, in place of one that is still waiting for that
    /// turn. The action must live until then, or be withdrawn.
    void PostOnIdle(DelayedAction& action, int parameter);
    void CancelPostOnIdle(const DelayedAction& action);

    /// The action container tells which command objects have ids: they get their icons, and their tags are known.
    void OnActionAdded(IUnknown* action, WORD id);
    void OnActionRemoved(WORD id);

    /// What a click on either banner does.
    void SetBannerHandler(std::function<void(const BannerClick&)> handler) { m_bannerHandler = std::move(handler); }
    void OnBannerClick(const BannerClick& click) const;

    // The user's options

    void SetDirectoryLeft(bool left);
    void SetAnimationEnabled(bool enabled);

    BaseViewThreadContext* GetViewContext() const override { return m_context; }
    bool PreTranslateMessage(MSG& message) override;
    bool OnFrameIdle() override;

private:
    struct PostedAction {
        DelayedAction* action = nullptr;
        int parameter = 0;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnActivate(bool active);
    void AfterFirstActivation();
    void OnSize(UINT type);
    void OnDestroy();
    void RunPostedAction();
    void Layout();
    bool IsInPrintPreview() const;
    /// What fills the frame under the ribbon.
    HWND GetMainPane() const;
    RECT FindFreePlace(const RECT& wanted);
    bool IsOnlyShifted(const RECT& rect) const;
    void RememberPlacement() const;
    void UpdateTitle() const;

    BaseViewThreadContext* m_context; ///< null once the window is destroyed
    VeskMessageLoopImitation m_messageLoop;
    std::unique_ptr<XTPExt::VeskCommandBars> m_commandBars;
    std::unique_ptr<VeskMainRibbonBar> m_ribbon;
    std::unique_ptr<CriteriaLine> m_criteriaLine;
    std::unique_ptr<VeskBaseView> m_view;
    std::unique_ptr<VeskPrintPreview> m_printPreview;

    PostedAction m_awaitingIdle;
    std::vector<PostedAction> m_posted;
    std::function<void(const BannerClick&)> m_bannerHandler;
    /// From the saved place, which stays saved until the user moves the frame; or frames would creep from start to
    /// start. Both are empty for one that opened there.
    RECT m_shiftedFrom{}, m_shiftedTo{};
    /// How many title bars beside the saved place it opened, for the frames of processes that -Separate has started.
    std::optional<Platform::NamedLock> m_heldStep;
    HWND m_focusBeforeDeactivation = nullptr;
    HWND m_focusBeforePreview = nullptr;
    bool m_markedActive = false;
    bool m_wasActive = false;
    bool m_showShutDownDialog = true;
    bool m_closesOnceShown = false;
};
