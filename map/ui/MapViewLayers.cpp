#include "map/ui/MapView.h"

#include "city/City.h"
#include "city/NamedLayerList.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "map/engine/project/JQMapProjectImpl.h"

// The map window's layers and logos.

using namespace jqMap;

namespace {

constexpr const char* kLogoLayers[] = {MapView::m_cstrLayNameLogoAllRubrics, MapView::m_cstrLayNameLogo};

void SetLayerVisible(IJQMapLayer* layer, bool visible) {
    if (layer)
        layer->SetVisible(visible, true);
}

} // namespace

IJQMapLayer* MapView::FindLayer(std::string_view name) const {
    return m_project.GetLayerByName(name, false);
}

int MapView::GetLayerId(std::string_view name) const {
    const IJQMapLayer* layer = FindLayer(name);
    return layer ? layer->GetId() : 0;
}

int MapView::GetNamedLayerObjectId(std::string_view layerName, int key) {
    return m_city.GetNamedLayers().GetObjectIdByName(layerName, key);
}

void MapView::ShowRubricLogos(std::uint32_t rubric) {
    const auto* rubrics = m_city.GetDataFile().get_tables().get<VeskData::tbl_rub3>();
    const int layerId = rubrics ? static_cast<int>(rubrics->logo_layer(rubric)) : 0;

    SetLayerVisible(FindLayer(m_cstrLayNameLogo), false);
    // A logo layer that is shown switches its parent on, without the parent's other layers.
    if (layerId != 0)
        SetLayerVisible(m_project.GetLayerById(layerId), true);
    SetLayerVisible(FindLayer(m_cstrLayNameLogoAllRubrics), true);
    RefreshMap();
}

bool MapView::LogosVisible() const {
    return std::ranges::any_of(kLogoLayers, [this](const char* name) {
        const IJQMapLayer* layer = FindLayer(name);
        return layer && layer->IsVisible(false) != IJQMapLayer::kHidden;
    });
}

void MapView::HideLogos() {
    for (const char* name : kLogoLayers)
        SetLayerVisible(FindLayer(name), false);
}
