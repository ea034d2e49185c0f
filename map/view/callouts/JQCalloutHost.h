#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "platform/Types.h"

#include <memory>
#include <string>

namespace jqMap {

class IActiveElement;
class IJQGraphic;
class IJQMapView;
class JQRaster;

/// What a callout needs of the place where it is shown. The operations are named after the map view's.
class JQCalloutHost {
public:
    virtual ~JQCalloutHost() = default;

    virtual tagGeoPoint DeviceToMap(POINT point) const = 0;
    virtual POINT MapToDevice(tagGeoPoint point) const = 0;
    /// The visible part of the client area.
    virtual RECT GetDeviceRect() const = 0;
    /// Null when there is no such picture.
    virtual std::shared_ptr<JQRaster> GetImage(WORD resource) = 0;
    virtual void InvalidateArea(const RECT& area, bool now) = 0;
    virtual void BringGraphicToFront(IJQGraphic& graphic) = 0;
    virtual HWND GetWindow() const = 0;
    /// Whether callouts fit themselves to an activated tab.
    virtual bool GetOptionFlag() const = 0;
    virtual void SetCaptureElement(IActiveElement& element) = 0;
    virtual void ReleaseCaptureElement() = 0;
    /// Deletes the graphic, and stops routing the mouse to it.
    virtual void RemoveGraphic(IJQGraphic& graphic) = 0;
    virtual void OnCalloutLink(IJQGraphic& callout, const std::wstring& url) = 0;
};

/// Refers to a map view, to another host, or to none; it owns neither.
class CalloutHostRef {
public:
    static constexpr const wchar_t* kMissing = L"map view interface is not provided";

    CalloutHostRef() = default;
    CalloutHostRef(IJQMapView& view);
    CalloutHostRef(JQCalloutHost& host) : m_host(&host) {}

    /// Throws tstd::umsgexception when there is none.
    JQCalloutHost& Get() const;
    JQCalloutHost* operator->() const { return &Get(); }
    /// Null unless the host is a map view.
    IJQMapView* GetView() const { return m_view; }
    bool IsAlternative() const { return m_host && !m_view; }

private:
    IJQMapView* m_view = nullptr;
    std::shared_ptr<JQCalloutHost> m_viewAsHost;
    JQCalloutHost* m_host = nullptr;
};

} // namespace jqMap
