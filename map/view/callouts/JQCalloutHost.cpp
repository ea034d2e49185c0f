#include "map/view/callouts/JQCalloutHost.h"

#include "map/engine/device/JQResourceManager.h"
#include "map/view/IJQGraphic.h"
#include "map/view/ILrdNotification.h"
#include "map/view/ViewGeometry.h"

namespace jqMap {
namespace {

/// A view without a project shows nothing, and has every point at its origin.
class ViewAsHost final : public JQCalloutHost {
public:
    explicit ViewAsHost(IJQMapView& view) : m_view(view) {}

    tagGeoPoint DeviceToMap(POINT point) const override {
        const auto* transform = TransformOf(m_view);
        return transform ? jqMap::DeviceToMap(*transform, point) : tagGeoPoint{};
    }

    POINT MapToDevice(tagGeoPoint point) const override {
        const auto* transform = TransformOf(m_view);
        return transform ? jqMap::MapToDevice(*transform, point) : POINT{};
    }

    RECT GetDeviceRect() const override {
        const auto* transform = TransformOf(m_view);
        return transform ? DeviceRectOf(*transform) : RECT{};
    }

    std::shared_ptr<JQRaster> GetImage(WORD resource) override {
        return m_view.GetResourceManager().GetRaster(resource);
    }

    void InvalidateArea(const RECT& area, bool now) override { m_view.InvalidateArea(&area, now); }
    void BringGraphicToFront(IJQGraphic& graphic) override { m_view.BringGraphicToFront(&graphic, true); }
    HWND GetWindow() const override { return m_view.GetWindow(); }
    bool GetOptionFlag() const override { return m_view.GetOptionFlag(); }
    void SetCaptureElement(IActiveElement& element) override { m_view.SetCaptureElement(&element); }
    void ReleaseCaptureElement() override { m_view.ReleaseCaptureElement(); }
    void RemoveGraphic(IJQGraphic& graphic) override { m_view.RemoveGraphic(&graphic); }

    void OnCalloutLink(IJQGraphic& callout, const std::wstring& url) override {
        if (ILrdNotification* sink = m_view.GetNotificationSink())
            sink->OnCalloutLink(callout, url);
    }

private:
    IJQMapView& m_view;
};

} // namespace

CalloutHostRef::CalloutHostRef(IJQMapView& view)
    : m_view(&view), m_viewAsHost(std::make_shared<ViewAsHost>(view)), m_host(m_viewAsHost.get()) {}

JQCalloutHost& CalloutHostRef::Get() const {
    if (!m_host)
        throw tstd::umsgexception(kMissing);
    return *m_host;
}

} // namespace jqMap
