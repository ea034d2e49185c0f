#pragma once

#include "map/view/IJQGraphic.h"
#include "map/view/callouts/ICalloutHTMLTab.h"
#include "map/view/callouts/JQCalloutImpl.h"
#include "platform/windows/WindowParts.h"

namespace jqMap {

/// A box with tabs of HTML that points at a place on the map. Give it a draw helper, show it, and hand it to the
/// host with AddGraphic, which owns it from then on. ShowAt places it; else that is left to the view's listener.
///
/// Before it is shown, whatever needs the host throws tstd::umsgexception. The sources: JQCallout.cpp, and
/// JQCalloutMessages.cpp for the mouse.
class JQCallout : public IJQGraphic, public ILinkHandler, public JQCalloutImpl {
public:
    JQCallout();
    /// Shares the tabs and the draw helper, and takes over the tabs' events. The mouse is doing nothing on the copy.
    JQCallout(const JQCallout& other);
    JQCallout& operator=(const JQCallout&) = delete;
    ~JQCallout() override;

    /// A text, which is HTML, becomes the first tab. The style is a set of CalloutStyle.
    void Show(CalloutHostRef host, tagGeoPoint anchor, const std::string& name, const std::wstring& text,
              unsigned style);
    /// With the size of the content.
    void ShowSized(CalloutHostRef host, tagGeoPoint anchor, SIZE size, const std::string& name,
                   const std::wstring& text, unsigned style);
    /// Places it too, unless the size has a 0: the content's corner lies so many pixels from the anchor.
    void ShowAt(CalloutHostRef host, tagGeoPoint anchor, int x, int y, SIZE size, const std::string& name,
                const std::wstring& text, unsigned style);
    /// The host deletes the callout: at once, or after the callback of its button that this is called from.
    void Close();
    /// Expires with the callout. For those who call out, or run a message loop, and go on with it afterwards.
    std::weak_ptr<void> GetLifetime() const { return m_lifetime; }

    void SetDrawHelper(std::shared_ptr<ICalloutDrawHelper> helper);
    void SetTitle(std::wstring title);

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    /// True, with an empty tip, also for the rest of the box.
    bool GetToolTip(POINT point, ToolTipInfo& tip) override;
    void DrawOnDC(HDC dc) override;
    void Draw(IJQDevice& device) override;
    void UpdatePosition() override;
    /// The box and the anchor.
    RECT GetBounds() override;
    void SetName(const std::string& name) override { m_name = name; }
    std::string GetName() const override { return m_name; }
    int GetZOrder() const override { return 500; }
    bool IsOwnedElsewhere() const override { return false; }
    void OnLink(const std::wstring& url) override { m_host->OnCalloutLink(*this, url); }

    // Place and size

    /// The page's area. Until one is set, the size that the active tab needs, at (0, 0).
    RECT GetContentRect() const;
    void SetContentRect(const RECT& rect);
    void SetPlaced(bool placed);
    /// Returns the move that was made: while the user drags it, its centre stays within half the window of the anchor.
    POINT MoveBy(int dx, int dy, bool redraw);
    /// Takes the grabbed point of the grip there. False, with nothing changed, when that is too small both ways.
    bool ResizeTo(int x, int y);
    tagGeoPoint GetCentreMapPoint() const;
    /// Whether the box covers the point. Throws unless the host is a map view with a project.
    bool ContainsMapPoint(tagGeoPoint point) const;

    // Tabs; see CalloutTabControl

    int AddTab(const std::wstring& title);
    int InsertTab(int after, const std::wstring& title);
    bool RemoveTab(int id);
    /// The callout fits itself to the tab, if the host's option flag is on and the user has never resized it.
    bool ActivateTab(int id);
    int GetActiveTab() const;
    int GetTabCount() const;
    int GetFirstTab();
    int GetNextTab(int id);
    void EndTabIteration();
    std::shared_ptr<ICalloutHTMLTab> GetTab(int id) const;
    /// The tab whose header is under the pointer, or 0.
    int GetHoveredTab() const { return m_hoveredTab; }

    // Buttons

    /// Return the new button's index, or -1 when there is no picture.
    int AddButton(std::shared_ptr<JQRaster> image, CalloutButton::Callback callback, bool toggled, bool toggle);
    int AddButton(WORD image, CalloutButton::Callback callback, bool toggled, bool toggle);
    /// The picture that shows while the button is toggled.
    void SetButtonAltImage(int index, std::shared_ptr<JQRaster> image);
    void SetButtonAltImage(int index, WORD image) { SetButtonAltImage(index, m_host->GetImage(image)); }
    void SetButtonState(int index, bool toggled);
    /// Both are sets of CalloutButtonState.
    unsigned GetButtonState(int index) const;
    unsigned GetMenuButtonState() const { return m_menuButtonState | (m_menuOpen ? kButtonPressed : 0u); }
    /// As the user's click does; the callout may be gone afterwards.
    void ClickButton(int index);
    void SetMenuOpen(bool open);

private:
    friend class CalloutTabControl;

    enum class DragMode { None, Moving, Resizing };
    static constexpr int kNoButton = -1;

    void BeginShow(CalloutHostRef host, tagGeoPoint anchor, const std::string& name, const std::wstring& text,
                   unsigned style);
    void AddStandardButtons(unsigned style);
    void Layout();
    void LayoutIfPending();
    /// Repaints, not at once, where the callout was and where it is afterwards.
    void Relayout();
    void RelayoutWhenPlaced();
    void UpdateVisibility();
    SIZE MeasurePage() const;
    void FitToActiveTab();
    POINT LimitDrag(POINT move) const;
    /// The bounds with the shadow.
    RECT GetPaintedRect();
    void Repaint(const RECT& area, bool now);

    void AddParts(WindowParts& parts) const;
    bool IsMouseTaken() const;
    bool OfferToTabs(UINT message, WPARAM wParam, LPARAM lParam);
    bool OnDragMessage(UINT message, POINT point);
    bool OnSetCursor();
    bool OnMouseMessage(UINT message, WPARAM keys, POINT point);
    void OnMouseMove(POINT point, WPARAM keys);
    void OnLButtonDown(POINT point);
    void OnLButtonUp(POINT point);
    void OnPagePressed(bool pressed);
    void TrackHover(POINT point);
    void SetHotButton(int index, bool pressed);
    void SetMenuButtonState(unsigned bit, bool on);
    void StartDrag(POINT point);
    void DragTo(POINT point);
    void EndDrag();
    void ShowMenu();
    int HitTestButtons(POINT point) const;

    std::shared_ptr<void> m_lifetime = std::make_shared<char>();
    bool m_refreshOnDraw = false;
    bool m_inButtonCallback = false;
    bool m_closePending = false;

    DragMode m_dragMode = DragMode::None; ///< the callout holds the mouse during a drag
    POINT m_lastPointer{};
    POINT m_grabOffset{}; ///< from the pointer to the grip's far corner
    bool m_tabHoldsMouse = false;
    int m_hotButton = kNoButton;
    bool m_hotButtonPressed = false;
    unsigned m_menuButtonState = 0;
    bool m_menuOpen = false;
    int m_hoveredTab = 0;
};

} // namespace jqMap
