#include "map/ui/window/StartExtent.h"

#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"
#include "map/engine/project/IJQMapProject.h"
#include "platform/settings/RegistryBatch.h"

using namespace jqMap;

namespace {

constexpr const wchar_t* kXMin = L"MapXMin";
constexpr const wchar_t* kXMax = L"MapXMax";
constexpr const wchar_t* kYMin = L"MapYMin";
constexpr const wchar_t* kYMax = L"MapYMax";

} // namespace

StartExtent::StartExtent(IJQMapView& view, const std::wstring& cityName)
    : m_view(view), m_section(cityName + L"\\map") {}

void StartExtent::RestoreExtent() {
    m_stored = ReadExtent();
    Show();
}

void StartExtent::Show() {
    const GeoRect wanted = m_stored.value_or(m_view.GetProject()->GetExtent());
    m_view.SetExtentRect(m_view.FitExtent(wanted));
    m_view.Invalidate();
    m_shown = m_view.GetExtent();
}

bool StartExtent::IsShown() const {
    return !m_shown.IsEmpty() && m_view.GetExtent().IsEqual(m_shown);
}

std::optional<GeoRect> StartExtent::ReadExtent() const try {
    const Platform::RegistryBatch batch;
    const auto key = VeskCommon::OpenSettingsKeyRead(m_section);
    const auto read = [&](const wchar_t* name, std::int32_t least, std::int32_t greatest) {
        return std::clamp(static_cast<std::int32_t>(key->GetDword(name)), least, greatest);
    };

    const GeoRect full = m_view.GetProject()->GetExtent();
    const std::int32_t xMin = read(kXMin, full.x1, full.x2);
    const std::int32_t xMax = read(kXMax, xMin, full.x2);
    const std::int32_t yMin = read(kYMin, full.y1, full.y2);
    const std::int32_t yMax = read(kYMax, yMin, full.y2);

    // Of an extent that lies far away, only a corner of the map is left.
    if (xMin == xMax && yMin == yMax)
        return std::nullopt;
    return GeoRect(xMin, yMin, xMax, yMax);
} catch (const std::runtime_error&) {
    return std::nullopt;
}

void StartExtent::SaveExtent() const try {
    // Stored anew, an unmoved extent would grow with each window that it was fitted to, also one that was never shown.
    if (m_stored && IsShown())
        return;
    const GeoRect visible = m_view.GetExtent();
    if (visible.SpanX() == 0 || visible.SpanY() == 0)
        return;

    const auto key = VeskCommon::OpenSettingsKeyWrite(m_section);
    key->SetDword(kXMin, visible.x1);
    key->SetDword(kXMax, visible.x2);
    key->SetDword(kYMin, visible.y1);
    key->SetDword(kYMax, visible.y2);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "can't save the extent: " << error.what();
}
