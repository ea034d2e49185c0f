#include "routing/car/CarRoutingEngine.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/project/IJQMapProject.h"
#include "platform/sync/WallClock.h"
#include "platform/windows/MessageBox.h"
#include "routing/car/NetworkManager.h"
#include "routing/car/directions/DirectionsBuilder.h"
#include "routing/car/solver/DijkstraWaveSolver.h"

#include <algorithm>
#include <stdexcept>

namespace VeskRouting {
namespace {

constexpr std::size_t kStartAndFinish = 2;

std::tm LocalTimeNow() {
    const std::time_t now = GetWallClockSeconds();
    std::tm local{};
    localtime_r(&now, &local);
    return local;
}

void ShowMessageBox(const std::wstring& message) {
    MessageBoxW(nullptr, message.c_str(), nullptr, MB_OK);
}

} // namespace

CarRoutingEngine::CarRoutingEngine(int yAxis, VeskData::vesk_data_file& dataFile, jqMap::jqcmp::JQDBTable* roadLayer)
    : m_yAxis(yAxis), m_trafficSide(dataFile.get_options().rotr), m_showError(ShowMessageBox),
      m_departure(LocalTimeNow()), m_points(kStartAndFinish), m_priorities(CreateRoutePriorities()) {
    if (!roadLayer)
        throw std::runtime_error("routing dataset [UMLRROAD] not found");
    m_manager = std::make_unique<NetworkManager>(CreateNetworkDataset(roadLayer), &dataFile.get_tables());
    SetTransportType(0);
}

CarRoutingEngine::CarRoutingEngine(VeskData::vesk_data_file& dataFile, jqMap::IJQMapProject& project)
    : CarRoutingEngine(project.GetYAxisCode(), dataFile, project.GetDatabase().FindTable("UMLRROAD")) {}

CarRoutingEngine::~CarRoutingEngine() = default;

void CarRoutingEngine::SetTransportType(int index) {
    if (index >= 0 && index < m_manager->GetSchema()->TransportTypeCount())
        m_transportType = index;
}

NetworkPtr CarRoutingEngine::GetWorkingNetwork() {
    if (m_transportType == kNoTransportType)
        return nullptr;
    return m_manager->GetNetworkForSettings(CreateSolveData(m_metric, m_transportType, m_departure));
}

void CarRoutingEngine::Prepare(Metric metric, int transportType) {
    if (transportType >= 0 && transportType < m_manager->GetSchema()->TransportTypeCount())
        m_manager->Prepare(CreateSolveData(metric, transportType, m_departure));
}

LinkedPointPtr CarRoutingEngine::Link(tagGeoPoint point, bool isPriority, int tag) {
    const NetworkPtr network = GetWorkingNetwork();
    if (!network)
        return nullptr;
    return m_manager->LinkPointToNetwork(*network, point, isPriority, isPriority, m_trafficSide, m_yAxis, tag);
}

bool CarRoutingEngine::FindNetworkPoint(tagGeoPoint point, tagGeoPoint& onRoad) {
    const LinkedPointPtr linked = LinkViaPoint(point);
    if (linked)
        onRoad = linked->GetSourcePoint();
    return linked != nullptr;
}

CarRoutingEngine::RoutePointEntry CarRoutingEngine::MakeEntry(tagGeoPoint point, const std::wstring& name, int tag) {
    const LinkedPointPtr linked = LinkPoint(point, tag);
    const RoutePointEntry entry{linked ? linked : CreateTaggedLinkedPoint(tag), linked != nullptr, tag};
    entry.linkedPoint->SetSourcePoint(point);
    entry.linkedPoint->SetName(name);
    return entry;
}

void CarRoutingEngine::ResetRoutePoints() {
    m_points.assign(kStartAndFinish, {});
    m_isDirty = true;
}

void CarRoutingEngine::SetStartPoint(tagGeoPoint point, const std::wstring& name, int tag) {
    m_points.front() = MakeEntry(point, name, tag);
    m_isDirty = true;
}

void CarRoutingEngine::SetFinishPoint(tagGeoPoint point, const std::wstring& name, int tag) {
    m_points.back() = MakeEntry(point, name, tag);
    m_isDirty = true;
}

void CarRoutingEngine::InsertRoutePoint(tagGeoPoint point, const std::wstring& name, int tag) {
    m_points.insert(m_points.end() - 1, MakeEntry(point, name, tag));
    m_isDirty = true;
}

LinkedPointPtr CarRoutingEngine::MoveRoutePoint(tagGeoPoint point, int tag) {
    const auto entry = std::ranges::find(m_points, tag, &RoutePointEntry::tag);
    if (entry == m_points.end() || !GetWorkingNetwork())
        return nullptr;
    *entry = MakeEntry(point, {}, tag);
    LinkedPointPtr moved = entry->linkedPoint;
    m_isDirty = true;
    if (!Recalculate())
        BuildStopsOnlyRoute();
    return moved;
}

bool CarRoutingEngine::CollectLinkedPoints(LinkedPoints& points) const {
    points.clear();
    for (const RoutePointEntry& entry : m_points) {
        if (entry.linked)
            points.push_back(entry.linkedPoint);
    }
    return points.size() == m_points.size();
}

void CarRoutingEngine::SetPriorities(const PrioritiesPtr& priorities) {
    m_priorities = CreateRoutePriorities(priorities.get());
}

PrioritiesPtr CarRoutingEngine::GetPriorities(bool copy) const {
    return copy ? CreateRoutePriorities(m_priorities.get()) : m_priorities;
}

void CarRoutingEngine::ClearPriorities() {
    m_priorities->Clear();
    m_isDirty = true;
}

void CarRoutingEngine::UpdatePriorityStops() {
    std::vector<int> tags;
    for (const RoutePointEntry& entry : m_points) {
        if (entry.linkedPoint)
            tags.push_back(entry.tag);
    }
    m_priorities->UpdateStops(tags);
}

// A point that is dragged away from the roads brings back the route without it.
LinkedPointPtr CarRoutingEngine::LinkPriority(tagGeoPoint point) {
    LinkedPointPtr linked = LinkViaPoint(point);
    if (!linked)
        Recalculate();
    return linked;
}

bool CarRoutingEngine::TryPriorities(bool keep, const std::function<void()>& undo) {
    m_isDirty = true;
    const bool isFound = Recalculate();
    if (isFound && keep)
        return true;
    undo();
    m_isDirty = true;
    if (!isFound)
        Recalculate();
    return isFound;
}

LinkedPointPtr CarRoutingEngine::AddPriority(tagGeoPoint point, PriorityPosition position, bool keep) {
    const LinkedPointPtr linked = LinkPriority(point);
    if (!linked)
        return nullptr;
    m_priorities->InsertPriority(position, linked);
    return TryPriorities(keep, [&] { m_priorities->RemovePriority(position); }) ? linked : nullptr;
}

LinkedPointPtr CarRoutingEngine::MovePriority(tagGeoPoint point, PriorityPosition position, bool keep) {
    const LinkedPointPtr linked = LinkPriority(point);
    const LinkedPoints leg = m_priorities->GetPriorities(position.leg);
    if (!linked || leg.empty())
        return nullptr;
    m_priorities->SetPriority(position, linked);
    return TryPriorities(keep, [&] { m_priorities->SetPriority(position, leg[position.index]); }) ? linked : nullptr;
}

DirectionsPtr CarRoutingEngine::FindDirections() {
    LinkedPoints points;
    const NetworkPtr network = CollectLinkedPoints(points) ? GetWorkingNetwork() : nullptr;
    if (!network)
        return nullptr;
    for (const std::string& error : m_manager->GetSchema()->TakeTimeTableErrors())
        m_showError(AnsiToWide(error));
    const RoutePtr route = DijkstraWaveSolver(network, *m_manager).Solve(points, m_priorities.get());
    return BuildDrivingDirections({m_yAxis == kYAxisUp, m_manager.get(), network}, route);
}

DirectionsPtr CarRoutingEngine::FindDirectionsOrShowError() {
    try {
        return FindDirections();
    } catch (const tstd::uexception& error) {
        m_showError(error.message());
    } catch (const std::exception& error) {
        m_showError(AnsiToWide(error.what()));
    } catch (...) {
        m_showError(L"unknown exeption");
    }
    return nullptr;
}

bool CarRoutingEngine::Recalculate() {
    if (!m_isDirty)
        return true;
    DirectionsPtr directions = FindDirectionsOrShowError();
    if (!directions)
        return false;
    m_directions = std::move(directions);
    m_isDirty = false;
    return true;
}

void CarRoutingEngine::BuildStopsOnlyRoute() {
    LinkedPoints points;
    for (const RoutePointEntry& entry : m_points) {
        if (entry.linkedPoint)
            points.push_back(entry.linkedPoint);
    }
    m_directions = BuildStopDirections(points, *CreateSolveData(m_metric, m_transportType, m_departure));
}

} // namespace VeskRouting
