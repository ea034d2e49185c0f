#pragma once

#include "map/view/callouts/ICalloutDrawHelper.h"
#include "map/view/callouts/JQCalloutHost.h"

#include <functional>
#include <vector>

struct IUnknown;

namespace jqMap {

class CalloutTabControl;
class JQCallout;

/// Numbers of the callouts' pictures in resources/files.
enum CalloutResource : WORD {
    kPicturePin = 2018,
    kPictureClose = 2019,
    kPicturePinned = 2020,
    kPictureGrip = 2023,
};

enum CalloutStyle : unsigned {
    kCalloutCloseButton = 1,
    kCalloutPinButton = 2,
    kCalloutTransient = 4,
    kCalloutInfoStyle = kCalloutCloseButton | kCalloutPinButton | kCalloutTransient,
};

enum CalloutButtonState : unsigned { kButtonToggled = 1, kButtonPressed = 2, kButtonHot = 4 };

struct CalloutButton {
    /// It may close the callout, or have it removed.
    using Callback = std::function<void(JQCallout& callout, int index)>;

    std::shared_ptr<JQRaster> image;
    std::shared_ptr<JQRaster> toggledImage; ///< may be null
    Callback callback;                      ///< may be null
    bool toggle = false;                    ///< a click flips `toggled`
    bool toggled = false;
    RECT rect{};
};

/// The state of a callout, as its owner and its draw helper read and write it. Rectangles are in client coordinates.
/// Nothing here repaints.
class JQCalloutImpl {
public:
    /// Null when the callout has another host, or none yet.
    IJQMapView* GetView() const { return m_host.GetView(); }
    HWND GetWindow() const { return m_window; }
    tagGeoPoint GetAnchor() const { return m_anchor; }
    POINT GetAnchorPixel() const { return m_anchorPixel; }
    const std::wstring& GetTitle() const { return m_title; }

    /// The object that answers for the callout to plug-ins; no reference is held.
    IUnknown* GetOwner() const { return m_owner; }
    void SetOwner(IUnknown* owner) { m_owner = owner; }
    /// Not pinned: IJQMapView::CloseCallouts closes it.
    bool IsTransient() const { return m_transient; }
    void SetTransient(bool transient) { m_transient = transient; }
    /// Until it is placed a callout neither draws nor takes messages.
    bool IsPlaced() const { return m_placed; }
    /// Whether its frame touches the visible part of the host.
    bool IsVisible() const { return m_visible; }

    // For the draw helper

    /// The whole box, without pointer and shadow.
    RECT GetOuterRect() const { return m_outerRect; }
    void SetOuterRect(const RECT& rect) { m_outerRect = rect; }
    RECT GetGripRect() const { return m_gripRect; }
    void SetGripRect(const RECT& rect) { m_gripRect = rect; }
    RECT GetMenuButtonRect() const { return m_menuButtonRect; }
    void SetMenuButtonRect(const RECT& rect) { m_menuButtonRect = rect; }
    CalloutTabControl& GetTabControl() const { return *m_tabs; }
    std::shared_ptr<JQRaster> GetDecorationImage() const { return m_decoration; }
    /// Appends base start, anchor and base end of the tail; nothing when the box covers the anchor.
    void GetPointerPolygon(std::vector<POINT>& points) const;

    /// Buttons are numbered from 0. A bad index is ignored, and answered with false, 0 or nothing.
    int GetButtonCount() const { return static_cast<int>(m_buttons.size()); }
    bool IsButtonToggled(int index) const { return HasButton(index) && m_buttons[index].toggled; }
    std::shared_ptr<JQRaster> GetButtonImage(int index) const;
    static constexpr SIZE GetButtonImageSize() { return {13, 13}; }
    RECT GetButtonRect(int index) const { return HasButton(index) ? m_buttons[index].rect : RECT{}; }
    void SetButtonRect(int index, const RECT& rect);

protected:
    JQCalloutImpl();
    ~JQCalloutImpl() = default;

    bool HasButton(int index) const { return index >= 0 && index < GetButtonCount(); }

    CalloutHostRef m_host;
    HWND m_window = nullptr;
    IUnknown* m_owner = nullptr;
    std::string m_name;
    std::wstring m_title;

    tagGeoPoint m_anchor{};
    POINT m_anchorPixel{};
    RECT m_contentRect{}; ///< empty until sized
    RECT m_outerRect{};
    RECT m_gripRect{};
    RECT m_menuButtonRect{};

    std::vector<CalloutButton> m_buttons;
    std::shared_ptr<CalloutTabControl> m_tabs;
    std::shared_ptr<ICalloutDrawHelper> m_helper;
    std::shared_ptr<JQRaster> m_decoration;

    bool m_transient = false;
    bool m_placed = false;
    bool m_visible = false;
    bool m_resizedByUser = false;
    bool m_layoutPending = false;
};

} // namespace jqMap
