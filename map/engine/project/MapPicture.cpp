#include "map/engine/project/MapPicture.h"

#include "map/engine/geometry/GeoRect.h"

namespace jqMap {
namespace {

HDC ScreenLikeDC() {
    static const HDC dc = CreateCompatibleDC(nullptr);
    return dc;
}

} // namespace

MapPicture::MapPicture(IJQMapProject& project, SIZE size)
    : m_project(project), m_device(ScreenLikeDC(), &project, {0, 0, size.cx, size.cy}) {}

void MapPicture::Show(tagGeoPoint centre, int scale) {
    m_device.SetMapBounds(m_device.GetRectAroundPoint(centre, scale));
}

void MapPicture::Draw(bool antialias) {
    m_device.SetAntialiasing(antialias);
    m_device.Clear(nullptr, m_project.GetParam(kParamBackground));
    m_project.Draw(m_device, DrawTarget::Screen);
    m_device.EndDraw();
}

} // namespace jqMap
