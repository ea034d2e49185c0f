#include "map/ui/routes/RouteSettingsCOMObject.h"

#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

namespace {

class RoutePrioritiesCOMObject final : public Object<Private::IRoutePrioritiesInternal> {
public:
    explicit RoutePrioritiesCOMObject(VeskRouting::PrioritiesPtr priorities) : m_priorities(std::move(priorities)) {}

    VeskRouting::PrioritiesPtr GetPriorities() override { return m_priorities; }

private:
    const VeskRouting::PrioritiesPtr m_priorities;
};

class RouteSettingsCOMObject final : public Object<VeskHidden::IRouteSettingsPriv> {
public:
    RouteSettingsCOMObject(LONG option, double time, ComPtr<IUnknown> priorities)
        : m_option(option), m_time(time), m_priorities(std::move(priorities)) {}

    HRESULT GetRouteOption(LONG* option) override {
        return ApiResult(option, [&] { return m_option; });
    }

    HRESULT GetRouteTime(double* time) override {
        return ApiResult(time, [&] { return m_time; });
    }

    HRESULT GetPriorities(IUnknown** priorities) override {
        return ApiResult(priorities, [&] { return FalseIfNull(m_priorities); });
    }

private:
    const LONG m_option;
    const double m_time;
    const ComPtr<IUnknown> m_priorities;
};

} // namespace

ComPtr<Private::IRoutePrioritiesInternal> CreateRoutePrioritiesObject(VeskRouting::PrioritiesPtr priorities) {
    return MakeObject<RoutePrioritiesCOMObject>(std::move(priorities));
}

ComPtr<VeskHidden::IRouteSettingsPriv> VeskUtil::CreateRouteSettings(LONG option, double time,
                                                                     ComPtr<IUnknown> priorities) {
    return MakeObject<RouteSettingsCOMObject>(option, time, std::move(priorities));
}
