#pragma once

#include "map/engine/project/IJQObject.h"

namespace jqMap {

/// Knows a project's own elements: "layer", "table" and "field", in any case.
class JQObjectFactorySimple : public IJQObjectFactory {
public:
    std::unique_ptr<IJQObject> CreateObject(const std::string& element, IJQMapProject& project) override;

protected:
    static std::unique_ptr<IJQObject> CreateBaseObject(const std::string& element, IJQMapProject& project);
};

/// The map view, as far as loading needs it: logo layers work through its balloon engine.
class ILogoLayerHost {
public:
    virtual std::unique_ptr<IJQObject> CreateLogoLayer(IJQMapProject& project) = 0;

protected:
    ~ILogoLayerHost() = default;
};

/// Also knows "raster_marker_layer" and "logolayer". Without a view the logo layers are left out.
class JQObjectFactory : public JQObjectFactorySimple {
public:
    explicit JQObjectFactory(ILogoLayerHost* view = nullptr) : m_view(view) {}

    std::unique_ptr<IJQObject> CreateObject(const std::string& element, IJQMapProject& project) override;

private:
    ILogoLayerHost* m_view;
};

} // namespace jqMap
