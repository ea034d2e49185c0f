#include "directory/transport/CustomDataStorage.h"

#include "platform/objects/Object.h"

namespace {

class CustomDataStorage final : public Object<Private::IDirTransportCustomDataStorage> {
public:
    VeskRouting::DirectionsPtr GetCarRoute() override { return m_carRoute; }
    void SetCarRoute(VeskRouting::DirectionsPtr route) override { m_carRoute = std::move(route); }
    const TransportPaths& GetTransportPaths() override { return m_transportPaths; }
    void SetTransportPaths(TransportPaths paths) override { m_transportPaths = std::move(paths); }

private:
    VeskRouting::DirectionsPtr m_carRoute;
    TransportPaths m_transportPaths;
};

} // namespace

RouteStorage CreateCustomDataStorage() {
    return MakeObject<CustomDataStorage>();
}
