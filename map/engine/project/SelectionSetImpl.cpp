#include "map/engine/project/SelectionSetImpl.h"

#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapProject.h"

namespace jqMap {
namespace {

constexpr std::size_t kMostCopies = 2000;

int TopLayerId(const IJQMapProject& project, int layerId) {
    const IJQMapLayer* layer = project.GetLayerById(layerId);
    while (layer && layer->GetParent())
        layer = layer->GetParent();
    return layer ? layer->GetId() : layerId;
}

} // namespace

SelectionImpl::SelectionImpl(IJQMapProject& project, std::string name) : m_project(project), m_name(std::move(name)) {}

COLORREF SelectionImpl::GetColor() const {
    return m_colour.value_or(m_project.GetParam(kParamSelectionColour));
}

void SelectionImpl::AddSelected(std::unique_ptr<GeoObject> object) {
    m_reading = {};
    const std::pair key(TopLayerId(m_project, object->GetLayerCode()), object->GetObjectId());
    m_objects.emplace(key, std::move(object));
}

void SelectionImpl::Add(int layerId, std::uint32_t objectId) {
    IJQMapLayer* layer = m_project.GetLayerById(layerId);
    if (!layer || !layer->HasObject(objectId))
        return;

    m_reading = {};
    if (m_objects.size() >= kMostCopies) {
        m_objects.emplace(std::pair(TopLayerId(m_project, layerId), objectId), nullptr);
        m_needsReading = true;
    } else if (auto object = m_project.GetObject(layerId, objectId)) {
        AddSelected(std::move(object));
    }
}

void SelectionImpl::AddMarked(int layerId, std::span<const std::uint32_t> objectIds) {
    // Where some lack a copy, their layer is asked for each picture, and the copies of the others save nothing.
    if (m_objects.size() + objectIds.size() <= kMostCopies) {
        for (const std::uint32_t objectId : objectIds)
            Add(layerId, objectId);
        return;
    }

    m_reading = {};
    const int topLayerId = TopLayerId(m_project, layerId);
    IJQMapLayer* layer = m_project.GetLayerById(layerId);
    for (const std::uint32_t objectId : objectIds)
        if (layer && layer->HasObject(objectId))
            m_objects.emplace_hint(m_objects.end(), std::pair(topLayerId, objectId), nullptr);
}

void SelectionImpl::Remove(int layerId, std::uint32_t objectId) {
    m_reading = {};
    const Key key(TopLayerId(m_project, layerId), objectId);
    m_objects.erase(key);
    m_repeats.erase(key);
}

void SelectionImpl::RemoveObjectsOf(int layerId) {
    m_reading = {};
    const auto isOfLayer = [layerId](const auto& entry) { return entry.first.first == layerId; };
    std::erase_if(m_objects, isOfLayer);
    std::erase_if(m_repeats, isOfLayer);
}

void SelectionImpl::Clear() {
    m_reading = {};
    m_objects.clear();
    m_needsReading = false;
    m_repeats.clear();
}

void SelectionImpl::AddItem(int layerId, std::uint32_t objectId) {
    m_reading = {};
    if (Contains(layerId, objectId))
        ++m_repeats[{TopLayerId(m_project, layerId), objectId}];
    else
        Add(layerId, objectId);
}

int SelectionImpl::GetItemCount() const {
    if (!m_reading.count) {
        m_reading.count = GetCount();
        for (const auto& [key, repeats] : m_repeats)
            *m_reading.count += repeats;
    }
    return *m_reading.count;
}

int SelectionImpl::CountItemsOf(const Key& key) const {
    const auto repeats = m_repeats.find(key);
    return repeats == m_repeats.end() ? 1 : 1 + repeats->second;
}

std::optional<SelectionImpl::Key> SelectionImpl::GetItem(int index) const {
    if (index < 0 || m_objects.empty())
        return std::nullopt;

    ItemPlace place = m_reading.last.value_or(ItemPlace{m_objects.begin(), 0});
    while (index < place.first)
        place.first -= CountItemsOf((--place.object)->first);
    for (int count; index >= place.first + (count = CountItemsOf(place.object->first)); place.first += count)
        if (++place.object == m_objects.end())
            return std::nullopt;
    m_reading.last = place;
    return place.object->first;
}

bool SelectionImpl::Contains(int layerId, std::uint32_t objectId) const {
    return !m_objects.empty() && m_objects.contains({TopLayerId(m_project, layerId), objectId});
}

void SelectionImpl::VisitIn(IJQMapLayer& layer, const GeoRect& area, bool isLayerDrawn,
                            const std::function<void(const GeoObject&)>& visit) const {
    bool lacksCopies = false;
    for (const auto& [key, object] : m_objects) {
        if (key.first == layer.GetId() && !object)
            lacksCopies = true;
        else if (key.first == layer.GetId() && object->BoundsMeet(area))
            visit(*object);
    }
    if (!lacksCopies || (!isLayerDrawn && !m_needsReading))
        return;

    layer.QueryObjects(area, [&](const GeoObject& object) {
        if (const auto found = m_objects.find({layer.GetId(), object.GetObjectId()});
            found != m_objects.end() && !found->second)
            visit(object);
    });
}

void SelectionImpl::AddBounds(GeoRect& bounds) const {
    // A few from everywhere reach nearly as far as all, so that few of the others need reading.
    constexpr int kStride = 50;
    for (const bool isFirstRound : {true, false}) {
        int number = 0;
        for (const auto& [key, copy] : m_objects) {
            if ((number++ % kStride == 0) != isFirstRound)
                continue;
            if (copy)
                bounds = Union(bounds, *copy);
            else if (IJQMapLayer* layer = m_project.GetLayerById(key.first))
                layer->AddBounds(key.second, bounds);
        }
    }
}

SelectionSetImpl::SelectionSetImpl(IJQMapProject& project) : m_project(project), m_identified(project, "identify") {
    CreateSet({});
}

SelectionSetImpl::~SelectionSetImpl() = default;

SelectionImpl* SelectionSetImpl::GetLayerSelection(const char* name) {
    for (SelectionImpl& selection : m_selections)
        if (!name || selection.GetName() == name)
            return &selection;
    return name == m_identified.GetName() ? &m_identified : nullptr;
}

SelectionImpl& SelectionSetImpl::CreateSet(std::string name) {
    return m_selections.emplace_back(m_project, std::move(name));
}

const SelectionImpl* SelectionSetImpl::FindSelection(int layerId, std::uint32_t objectId) const {
    for (const SelectionImpl& selection : m_selections)
        if (selection.Contains(layerId, objectId))
            return &selection;
    return nullptr;
}

int SelectionSetImpl::GetCount() const {
    int count = 0;
    for (const SelectionImpl& selection : m_selections)
        count += selection.GetCount();
    return count;
}

bool SelectionSetImpl::GetBounds(GeoRect& bounds) const {
    for (const SelectionImpl& selection : m_selections)
        selection.AddBounds(bounds);
    return !bounds.IsEmpty();
}

void SelectionSetImpl::Clear() {
    for (SelectionImpl& selection : m_selections)
        selection.Clear();
}

void SelectionSetImpl::ForgetLayer(int layerId) {
    for (SelectionImpl& selection : m_selections)
        selection.RemoveObjectsOf(layerId);
    if (IsCurrentObject(layerId, kAnyObject))
        DeleteIdentified();
}

const GeoObject* SelectionSetImpl::GetIdentifiedObject() const {
    const SelectionImpl::Objects& objects = m_identified.GetObjects();
    return objects.empty() ? nullptr : objects.begin()->second.get();
}

void SelectionSetImpl::SetIdentified(std::unique_ptr<GeoObject> object) {
    DeleteIdentified();
    if (object)
        m_identified.AddSelected(std::move(object));
}

void SelectionSetImpl::DeleteIdentified() {
    m_identified.Clear();
}

bool SelectionSetImpl::IsCurrentObject(int layerId, std::uint32_t objectId) const {
    const GeoObject* object = GetIdentifiedObject();
    return object && (objectId == kAnyObject || objectId == object->GetObjectId()) &&
           TopLayerId(m_project, layerId) == TopLayerId(m_project, object->GetLayerCode());
}

} // namespace jqMap
