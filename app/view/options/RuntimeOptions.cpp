#include "app/view/options/RuntimeOptions.h"

#include "app/view/options/CommonOptionsHolder.h"

namespace {

/// The shared switch, and until that is set the value that earlier versions stored for each city.
class OptMapPseudo3D final : public IOptionValueT<bool> {
public:
    OptMapPseudo3D(OptionSection& city, IOptionValueT<std::optional<bool>>& shared)
        : m_ofCity(city, L"Pseudo3DOn", true), m_shared(shared) {}

    bool Get() const override { return m_shared.Get().value_or(m_ofCity.Get()); }
    bool GetDefault() const override { return m_ofCity.GetDefault(); }
    bool Set(const bool& value) override { return value != Get() && m_shared.Set(value); }

private:
    StoredOption<bool> m_ofCity;
    IOptionValueT<std::optional<bool>>& m_shared;
};

} // namespace

class RuntimeOptions::Impl {
public:
    Impl(const std::wstring& cityName, bool antiAliasingByDefault, const std::function<void(OptionChange)>& follow)
        : city(cityName), antiAliasing(city, L"AntiAliasingOn", antiAliasingByDefault,
                                       [follow] { follow(OptionChange::MapAntiAliasing); }) {
        city.Load();
        common->views[this] = follow;
    }

    ~Impl() { common->views.erase(this); }

    const std::shared_ptr<CommonOptionsHolder> common = CommonOptionsHolder::Get();
    OptionSection city;
    StoredOption<bool> antiAliasing;
    OptMapPseudo3D pseudo3D{city, common->pseudo3DOn};
};

RuntimeOptions::RuntimeOptions(const std::wstring& cityName, bool antiAliasingByDefault, Follower follower)
    : m_impl(std::make_unique<Impl>(cityName, antiAliasingByDefault,
                                    [this, follower](OptionChange change) { follower(*this, change); })) {
    for (int change = 0; change <= static_cast<int>(OptionChange::MapAntiAliasing); ++change)
        follower(*this, static_cast<OptionChange>(change));
}

RuntimeOptions::~RuntimeOptions() {
    Save();
}

void RuntimeOptions::Save() {
    m_impl->city.Save();
    m_impl->common->section.Save();
}

IOptionValueT<bool>* RuntimeOptions::GetMapAntiAliasing() {
    return &m_impl->antiAliasing;
}

IOptionValueT<bool>* RuntimeOptions::GetMapPseudo3D() {
    return &m_impl->pseudo3D;
}

IOptionValueT<bool>* RuntimeOptions::GetMapMouseWheelInv() {
    return &m_impl->common->mapMouseWheelInv;
}

IOptionValueT<bool>* RuntimeOptions::GetMapZoomFromCenter() {
    return &m_impl->common->mapZoomFromCenter;
}

IOptionValueT<COLORREF>* RuntimeOptions::GetMapColorIdentify() {
    return &m_impl->common->mapColorIdentify;
}

IOptionValueT<COLORREF>* RuntimeOptions::GetMapColorSelectionDefault() {
    return &m_impl->common->mapColorSelectionDefault;
}

IOptionValueT<COLORREF>* RuntimeOptions::GetMapColorSelectionTransport() {
    return &m_impl->common->mapColorSelectionTransport;
}

IOptionValueT<bool>* RuntimeOptions::GetSmoothPan() {
    return &m_impl->common->smoothPan;
}

IOptionValueT<bool>* RuntimeOptions::GetSmoothPosChange() {
    return &m_impl->common->smoothPosChange;
}

IOptionValueT<bool>* RuntimeOptions::GetTipOfTheDayShow() {
    return &m_impl->common->tipOfTheDayShow;
}

IOptionValueT<bool>* RuntimeOptions::GetMinimizeToTray() {
    return &m_impl->common->minimizeToTray;
}

IOptionValueT<bool>* RuntimeOptions::GetAnimationEnabled() {
    return &m_impl->common->animationEnabled;
}

IOptionValueT<bool>* RuntimeOptions::GetDirectoryLeft() {
    return &m_impl->common->directoryLeft;
}

IOptionValueT<std::optional<bool>>* RuntimeOptions::GetShowRubricatorOnStartup() {
    return &m_impl->common->showRubricatorOnStartup;
}

IOptionValueT<bool>* RuntimeOptions::GetShowNavigationPanels() {
    return &m_impl->common->showNavigationPanels;
}

IOptionValueT<bool>* RuntimeOptions::GetShowToolPanels() {
    return &m_impl->common->showToolPanels;
}

IOptionValueT<bool>* RuntimeOptions::GetCalloutAutoSize() {
    return &m_impl->common->calloutAutoSize;
}

IOptionValueT<bool>* RuntimeOptions::GetDirOrgMapHighlightOpened() {
    return &m_impl->common->dirOrgMapHighlightOpened;
}

IOptionValueT<bool>* RuntimeOptions::GetDirOrgMapHighlightLastOpened() {
    return &m_impl->common->dirOrgMapHighlightLastOpened;
}

IOptionValueT<RECT>* RuntimeOptions::GetLastWindowRectangle() {
    return &m_impl->common->lastWindowRectangle;
}

IOptionValueT<RECT>* RuntimeOptions::GetLasWtindowRectangle() {
    return &m_impl->common->lasWtindowRectangle;
}

IOptionValueT<bool>* RuntimeOptions::GetFlyToBoundaryObjects() {
    return &m_impl->common->flyToBoundaryObjects;
}

IOptionValueT<bool>* RuntimeOptions::GetWhoHere() {
    return &m_impl->common->whoHere;
}

IOptionValueT<std::wstring>* RuntimeOptions::GetRouteTransportType() {
    return &m_impl->common->routeTransportType;
}
