#pragma once

#include "api/idl/Commands.h"
#include "api/util/LoopRegistration.h"
#include "platform/ribbon/CXTPImage.h"
#include "ui/frame/view/IEmbeddedControl.h"

#include <optional>

class BaseViewThreadContext;
class CXTPControl;

/// A square button on a map panel that shows a command's icon and state, and runs it. The command joins the view's
/// actions and shortcuts for good, and can be put on the quick access bar while the button lives.
class IconButtonEmbedded final : public IEmbeddedControl, public CMessageFilter {
public:
    /// The window is the one that the button is drawn on. Throws when one of the command's getters fails.
    IconButtonEmbedded(BaseViewThreadContext& context, HWND window, IEmbeddedCallback& panel,
                       ComPtr<VeskCore::ICommandAction> command, bool largeIcon = false);

    void Draw(HDC dc) override;
    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    SIZE GetSize() const override;
    void UpdateState() override;
    void SetPosition(int x, int y) override { m_corner = POINT{x, y}; }
    std::unique_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) override;

    /// Notices that the pointer has gone to another window.
    BOOL PreTranslateMessage(MSG* message) override;

private:
    /// Empty until the button is placed.
    RECT GetRect() const;
    bool Contains(POINT point) const;
    void OfferForQuickAccess();
    void SetHot(bool hot);

    bool OnMouseMove(bool inside);
    bool OnLButtonDown(bool inside);
    bool OnLButtonUp(bool inside);
    bool OnCaptureChanged();
    bool HasSwitched();
    bool OnRButtonUp(POINT point);
    void TellPart(LPARAM parts) const;

    BaseViewThreadContext& m_context;
    HWND m_window;
    IEmbeddedCallback& m_panel;
    ComPtr<VeskCore::ICommandAction> m_command;
    WORD m_commandId;
    CXTPImagePtr m_icon;
    /// What the quick access bar copies; null for a command without appearance or placement.
    std::shared_ptr<CXTPControl> m_ribbonButton;
    std::optional<POINT> m_corner;

    bool m_enabled = true;
    bool m_checked = false;
    bool m_hot = false;
    bool m_pressed = false;
    bool m_releasedInside = false;
    /// As the last click found it.
    bool m_wasChecked = false;
    bool m_isSecondClick = false;

    FilterRegistration m_filter;
};
