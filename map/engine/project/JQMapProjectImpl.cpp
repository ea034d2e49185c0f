#include "map/engine/project/JQMapProjectImpl.h"

#include "core/file/FileView.h"
#include "core/log/Log.h"
#include "map/engine/data/MapText.h"
#include "map/engine/data/stream/JQViewInputStream.h"
#include "map/engine/device/JQMapDevice.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/engine/project/JQFeatureLayerImpl.h"
#include "map/engine/project/LabelLayout.h"
#include "map/engine/project/MarkerPile.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"
#include "platform/sync/SharedWork.h"

#include <ranges>

namespace jqMap {
namespace {

// Roofs move at 70 degrees to the horizontal.
constexpr double kHeightFactorX = 0.342;
constexpr double kHeightFactorY = 0.9397;
constexpr COLORREF kHighlightColour = RGB(255, 0, 0);

IJQMapLayer* FindLayer(const IJQMapLayer::Layers& layers, std::string_view code, bool deep) {
    for (const auto& layer : layers) {
        if (layer->GetCode() == code)
            return layer.get();
        if (IJQMapLayer* nested = deep ? FindLayer(layer->GetSubLayers(), code, true) : nullptr)
            return nested;
    }
    return nullptr;
}

IJQMapLayer::Layers::iterator PlaceOf(IJQMapLayer::Layers& layers, const IJQMapLayer* layer) {
    // Who has added many takes back the last one first.
    const auto next =
        std::ranges::find(layers.rbegin(), layers.rend(), layer, &std::unique_ptr<IJQMapLayer>::get).base();
    return next == layers.begin() ? layers.end() : next - 1;
}

/// For a walk during which layers may come and go.
std::vector<IJQMapLayer*> Snapshot(const IJQMapLayer::Layers& layers) {
    std::vector<IJQMapLayer*> snapshot;
    std::ranges::transform(layers, std::back_inserter(snapshot), &std::unique_ptr<IJQMapLayer>::get);
    return snapshot;
}

int GetAxisAttribute(const XmlNode& root, const char* name, int absent) {
    const int code = GetIntAttribute(root, name, absent);
    return code == 1 || code == 2 || code == 4 || code == 8 ? code : absent;
}

enum class Stage { Shapes, Markers, AfterLabels };

Stage StageOf(const IJQMapLayer& layer) {
    if (layer.DrawsAfterLabels())
        return Stage::AfterLabels;
    return layer.DrawsInMarkerPass() ? Stage::Markers : Stage::Shapes;
}

/// When what is seen of its objects is drawn. Markers of other layers stand for points that it never draws itself.
Stage StageOfObjects(const IJQMapLayer* layer) {
    const auto* features = dynamic_cast<const JQFeatureLayerImpl*>(layer);
    const bool hasMarkers =
        features && features->HasSymbolKind(kPointSymbol) && features->GetStyles().front()->IsSelectionOnly();
    return hasMarkers ? Stage::Markers : StageOf(*layer);
}

/// What a plug-in draws, and what lies over it, may depend on more than the map.
bool BelongsToGround(const IJQMapLayer* layer) {
    return StageOf(*layer) != Stage::Shapes || dynamic_cast<const JQFeatureLayerImpl*>(layer);
}

} // namespace

JQMapProjectImpl::JQMapProjectImpl() : m_labels(std::make_unique<LabelLayout>(*this)) {}

JQMapProjectImpl::~JQMapProjectImpl() = default;

int JQMapProjectImpl::OpenFromHandle(const Tesvil::file_view& map, IJQObjectFactory& factory) {
    Close();
    try {
        m_database.ReadDirectory(std::make_unique<jqcmp::JQViewInputStream>(map));
        Load(factory);
        return 0;
    } catch (const std::exception& error) {
        Close();
        m_openError = error.what();
        VeskLog::Log<2>(L"MapProject") << "can't open the map: " << m_openError;
        return 1;
    }
}

void JQMapProjectImpl::Close() {
    m_selection.DeleteIdentified();
    m_selection.Clear();
    m_labels = std::make_unique<LabelLayout>(*this);
    m_lastLabels.reset();
    m_layersById.clear();
    m_allLayers.clear();
    m_layers.clear();
    m_tables.clear();
    m_rasterIcons.Clear();
    m_graphLib.Clear();
    m_database.Close();
    m_extent.SetEmpty();
    m_openError.clear();
}

void JQMapProjectImpl::Load(IJQObjectFactory& factory) {
    const auto description = m_database.ReadEntry(ProjectSchema::kProjectEntry);
    if (!description)
        throw jqcmp::JqException(L"The map has no project description");
    const XmlNode root = ParseProjectXml({description->begin(), description->end()});
    LoadAttributes(root);
    for (const XmlNode& node : root.children)
        LoadElement(node, factory);
    if (const auto symbols = m_database.OpenEntry(ProjectSchema::kGraphLibEntry))
        m_graphLib.Load(*symbols);
    m_graphLib.SetColours(kHighlightColour, kHighlightColour, false);
    m_extent = m_database.GetExtent();
}

void JQMapProjectImpl::LoadAttributes(const XmlNode& root) {
    using namespace ProjectSchema;
    m_name = GetTextAttribute(root, kName, m_name);
    m_xAxis = GetAxisAttribute(root, kXAxis, m_xAxis);
    m_yAxis = GetAxisAttribute(root, kYAxis, m_yAxis);
    if (const int scale = GetIntAttribute(root, kStartScale, 0); scale > 0)
        m_startScale = scale;
    if (const double factor = GetDoubleAttribute(root, kUnitFactor, 0); std::isnormal(factor) && factor > 0)
        m_unitFactor = factor;
    if (const int rgb = GetIntAttribute(root, kBackground, -1, 16); rgb >= 0)
        m_params[kParamBackground] = RGB(rgb >> 16, rgb >> 8, rgb);
}

void JQMapProjectImpl::LoadElement(const XmlNode& node, IJQObjectFactory& factory) {
    auto object = factory.CreateObject(node.name, *this);
    if (!object)
        return;
    object->Load(node, factory);
    if (auto layer = TakeAs<JQBaseObjLayerImpl>(object))
        Register(*m_layers.emplace_back(std::move(layer)));
    else if (auto table = TakeAs<TableInfo>(object))
        m_tables.emplace(table->GetCode(), std::move(table));
}

void JQMapProjectImpl::Register(IJQMapLayer& layer) {
    m_layersById.emplace(layer.GetId(), &layer);
    m_allLayers.insert(&layer);
    for (const auto& nested : layer.GetSubLayers())
        Register(*nested);
}

void JQMapProjectImpl::Unregister(const IJQMapLayer& layer) {
    if (GetLayerById(layer.GetId()) == &layer)
        m_layersById.erase(layer.GetId());
    m_allLayers.erase(&layer);
    for (const auto& nested : layer.GetSubLayers())
        Unregister(*nested);
}

int JQMapProjectImpl::NewLayerId() {
    ++m_lastLayerId;
    while (m_layersById.contains(m_lastLayerId))
        ++m_lastLayerId;
    return m_lastLayerId;
}

IJQMapLayer& JQMapProjectImpl::InsertLayer(std::unique_ptr<IJQMapLayer> layer, const IJQMapLayer* before) {
    const auto place = before ? PlaceOf(m_layers, before) : m_layers.end();
    IJQMapLayer& inserted = **m_layers.insert(place, std::move(layer));
    Register(inserted);
    return inserted;
}

std::unique_ptr<IJQMapLayer> JQMapProjectImpl::RemoveLayer(const IJQMapLayer& layer) {
    const auto place = PlaceOf(m_layers, &layer);
    if (place == m_layers.end())
        return nullptr;

    m_selection.ForgetLayer(layer.GetId());
    std::unique_ptr<IJQMapLayer> removed = std::move(*place);
    m_layers.erase(place);
    Unregister(*removed);
    return removed;
}

tagGeoPoint JQMapProjectImpl::GetHeightOffset(int height) const {
    return {ToCoordinate(height * kHeightFactorX), ToCoordinate(height * kHeightFactorY)};
}

int JQMapProjectImpl::GetParam(int index) const {
    return index >= 0 && index < kParamCount ? m_params[index] : 0;
}

void JQMapProjectImpl::SetParam(int index, int value) {
    if (index >= 0 && index < kParamCount)
        m_params[index] = value;
}

bool JQMapProjectImpl::SetFastDrawing(bool fast) {
    m_graphLib.SetSymbolsEnabled(fast ? 2 : 1);
    return std::exchange(m_fastDrawing, fast);
}

IJQMapLayer* JQMapProjectImpl::GetLayerByName(std::string_view code, bool withSubLayers) const {
    return FindLayer(m_layers, code, withSubLayers);
}

IJQMapLayer* JQMapProjectImpl::GetLayerById(int id) const {
    const auto found = m_layersById.find(id);
    return found == m_layersById.end() ? nullptr : found->second;
}

std::unique_ptr<GeoObject> JQMapProjectImpl::GetObject(int layerId, std::uint32_t objectId) {
    IJQMapLayer* layer = GetLayerById(layerId);
    const GeoObject* object = layer ? layer->GetObject(objectId) : nullptr;
    return object ? std::make_unique<GeoObject>(*object) : nullptr;
}

bool JQMapProjectImpl::IsFieldShown(const std::string& table, const jqcmp::JQFieldEntry& field) const {
    const auto info = m_tables.find(table);
    const FieldsInfo* described = info == m_tables.end() ? nullptr : info->second->FindField(field.name);
    return field.fieldType != jqcmp::kFieldShape && described && described->visible;
}

std::vector<ObjectField> JQMapProjectImpl::GetObjectFields(int layerId, std::uint32_t objectId) {
    const IJQMapLayer* layer = GetLayerById(layerId);
    jqcmp::JQDBTable* table = layer ? m_database.FindTable(layer->GetTableName()) : nullptr;
    std::vector<ObjectField> fields;
    for (int index = 0; table && index < table->GetFieldCount(); ++index)
        if (const jqcmp::JQFieldEntry& field = table->FieldEntryAt(index); IsFieldShown(table->GetName(), field))
            fields.push_back({FromMapText(field.alias), GetFieldText(*table, objectId, index)});
    return fields;
}

void JQMapProjectImpl::Draw(IJQDevice& device, DrawTarget target, INotifyDrawing* progress) {
    if (!device.GetTransform() || !DeviceContextOf(device))
        return;
    MarkerPile markers(device);
    bool goesOn = true;
    const auto draw = [&](Stage stage, std::span<IJQMapLayer* const> layers) {
        for (IJQMapLayer* layer : layers) {
            if (!goesOn || !IsThere(layer) || StageOf(*layer) != stage ||
                layer->IsVisible(false) == IJQMapLayer::kHidden)
                continue;
            if (auto* piling = dynamic_cast<IPilingLayer*>(layer)) {
                piling->Draw(markers, target);
            } else {
                markers.Draw();
                layer->Draw(device, target);
            }
            goesOn = !progress || !progress->ShouldStop();
        }
        markers.Draw();
        return goesOn;
    };

    auto* const mapDevice = dynamic_cast<JQMapDevice*>(&device);
    std::shared_ptr<const WrittenLabels> labels = std::exchange(m_lastLabels, nullptr);
    if (!labels || !mapDevice || !mapDevice->ShowsLastGround() || !labels->Serve(device))
        labels = nullptr;
    std::optional<Platform::SharedWork> seeking;
    if (m_labelsShown && !m_hadMarkers && !labels)
        seeking.emplace(1, [seek = CollectLabels(device, mapDevice && mapDevice->HasOnlyMoved())](int) { seek(); });
    const std::vector<IJQMapLayer*> layers = Snapshot(m_layers);
    const auto groundEnd = std::ranges::find_if_not(layers, BelongsToGround);
    const auto drawGround = [&] { return draw(Stage::Shapes, {layers.begin(), groundEnd}); };
    if (mapDevice)
        mapDevice->DrawGround(drawGround);
    else
        drawGround();
    // Plug-ins may do anything as they draw, even draw the map elsewhere.
    if (seeking && goesOn)
        labels = LayOutLabels(device, *seeking);
    draw(Stage::Shapes, {groundEnd, layers.end()});
    if (goesOn && m_labelsShown)
        DrawLabels(device, markers.GetPlaces(), std::move(labels));
    draw(Stage::Markers, Snapshot(m_layers));
    draw(Stage::AfterLabels, Snapshot(m_layers));
}

std::vector<RECT> JQMapProjectImpl::GetReservedPlaces(IJQDevice& device) {
    std::vector<RECT> places;
    for (IJQMapLayer* layer : Snapshot(m_layers))
        if (IsThere(layer) && layer->IsVisible(false) != IJQMapLayer::kHidden)
            std::ranges::copy(layer->GetReservedPlaces(device), std::back_inserter(places));
    return places;
}

std::function<void()> JQMapProjectImpl::CollectLabels(IJQDevice& device, bool isMoving,
                                                      std::span<const RECT> markers) try {
    constexpr double kSpare = 256; // pixels by which the map may go on moving
    m_labels->Begin(device, isMoving ? kSpare : 0, markers);
    for (const auto& layer : m_layers)
        layer->CollectLabels(device, *m_labels);
    return [this] { m_labels->SeekPlaces(); };
} catch (...) {
    return [failure = std::current_exception()] { std::rethrow_exception(failure); };
}

std::shared_ptr<const WrittenLabels> JQMapProjectImpl::LayOutLabels(IJQDevice& device,
                                                                    Platform::SharedWork& seeking) try {
    seeking.Finish();
    return std::make_shared<const WrittenLabels>(m_labels->LayOut(device));
} catch (const std::exception&) {
    return nullptr; // DrawLabels meets the same damage, when all else is drawn.
}

void JQMapProjectImpl::DrawLabels(IJQDevice& device, std::span<const RECT> markers,
                                  std::shared_ptr<const WrittenLabels> labels) {
    m_hadMarkers = !markers.empty();
    if (!labels || m_hadMarkers) {
        CollectLabels(device, false, markers)();
        labels = std::make_shared<const WrittenLabels>(m_labels->LayOut(device));
    }
    m_labels->Draw(device, *labels);
    m_lastLabels = m_hadMarkers ? nullptr : std::move(labels);
}

bool JQMapProjectImpl::Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance,
                                IIdentifyCallback& callback) {
    // As Draw has laid them over each other.
    std::vector<IJQMapLayer*> layers = Snapshot(m_layers);
    std::ranges::stable_sort(layers, {}, StageOfObjects);
    for (IJQMapLayer* layer : layers | std::views::reverse) {
        if (!IsThere(layer) || layer->IsVisible(false) == IJQMapLayer::kHidden)
            continue;
        callback.OnLayer(*layer);
        if (!layer->Identify(device, point, tolerance, callback))
            return false;
    }
    return true;
}

std::unique_ptr<JQMapProjectImpl> CreateMapProject() {
    return std::make_unique<JQMapProjectImpl>();
}

std::wstring GetFieldText(jqcmp::JQDBTable& table, std::uint32_t objectId, int field) {
    if (const char* text = table.GetString(objectId, field))
        return FromMapText(text);
    const auto number = table.GetInteger(objectId, field);
    return number ? std::to_wstring(*number) : std::wstring();
}

} // namespace jqMap
