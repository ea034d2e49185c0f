#include "platform/objects/ConnectionPoint.h"

#include "platform/objects/Additions.h"
#include "platform/objects/ComError.h"
#include "platform/objects/Object.h"

#include <deque>

namespace {

class Connections : public Object<IEnumConnections> {
public:
    explicit Connections(std::map<DWORD, ComPtr<IDispatch>> sinks) : m_rest(std::move(sinks)) {}

    HRESULT Next(IUnknown** sink, DWORD* cookie) override {
        if (!sink || !cookie)
            return E_POINTER;
        *sink = nullptr;
        *cookie = 0;
        if (m_rest.empty())
            return S_FALSE;

        auto next = m_rest.extract(m_rest.begin());
        *sink = next.mapped().Detach();
        *cookie = next.key();
        return S_OK;
    }

private:
    std::map<DWORD, ComPtr<IDispatch>> m_rest;
};

class Points : public Object<IEnumConnectionPoints> {
public:
    explicit Points(const std::vector<ConnectionPoint*>& points) : m_rest(points.begin(), points.end()) {}

    HRESULT Next(IConnectionPoint** point) override {
        if (!point)
            return E_POINTER;
        *point = nullptr;
        if (m_rest.empty())
            return S_FALSE;

        *point = m_rest.front().Detach();
        m_rest.pop_front();
        return S_OK;
    }

private:
    std::deque<ComPtr<IConnectionPoint>> m_rest;
};

HRESULT FindPoint(IUnknown* source, const IID& events, ComPtr<IConnectionPoint>& point) {
    if (!source)
        return E_INVALIDARG;
    const auto container = ComPtr<IUnknown>(source).As<IConnectionPointContainer>();
    return container ? container->FindConnectionPoint(events, point.Receive()) : E_NOINTERFACE;
}

} // namespace

HRESULT ConnectionPointContainer::EnumConnectionPoints(IEnumConnectionPoints** points) {
    if (!points)
        return E_POINTER;
    *points = MakeObject<Points>(m_points).Detach();
    return S_OK;
}

HRESULT ConnectionPointContainer::FindConnectionPoint(const IID& iid, IConnectionPoint** point) {
    if (!point)
        return E_POINTER;
    const auto found = std::ranges::find(m_points, iid, &ConnectionPoint::m_events);
    *point = ComPtr<IConnectionPoint>(found == m_points.end() ? nullptr : *found).Detach();
    return *point ? S_OK : CONNECT_E_NOCONNECTION;
}

ConnectionPoint::ConnectionPoint(ConnectionPointContainer& container, const IID& events)
    : m_container(container), m_events(events) {
    container.m_points.push_back(this);
}

HRESULT ConnectionPoint::QueryInterface(const IID& iid, void** result) {
    if (!result)
        return E_POINTER;
    const bool offered = iid == IUnknown::kIid || iid == IConnectionPoint::kIid;
    *result = ComPtr<IConnectionPoint>(offered ? this : nullptr).Detach();
    return offered ? S_OK : E_NOINTERFACE;
}

HRESULT ConnectionPoint::GetConnectionInterface(IID* iid) {
    if (!iid)
        return E_POINTER;
    *iid = m_events;
    return S_OK;
}

HRESULT ConnectionPoint::GetConnectionPointContainer(IConnectionPointContainer** container) {
    if (!container)
        return E_POINTER;
    *container = ComPtr<IConnectionPointContainer>(&m_container).Detach();
    return S_OK;
}

HRESULT ConnectionPoint::Advise(IUnknown* sink, DWORD* cookie) {
    if (cookie)
        *cookie = 0;
    if (!sink || !cookie)
        return E_POINTER;

    void* face = nullptr;
    if (FAILED(sink->QueryInterface(m_events, &face)))
        return CONNECT_E_CANNOTCONNECT;

    {
        const std::lock_guard lock(m_mutex);
        *cookie = ++m_lastCookie;
        *m_sinks[*cookie].Receive() = static_cast<IDispatch*>(face);
    }
    Platform::NoteAddition(*this, sink, [this, cookie = *cookie] { Unadvise(cookie); });
    return S_OK;
}

HRESULT ConnectionPoint::Unadvise(DWORD cookie) {
    // The sink is released after the lock: its end may call back.
    Sinks::node_type leaving;
    {
        const std::lock_guard lock(m_mutex);
        leaving = m_sinks.extract(cookie);
    }
    if (!leaving)
        return CONNECT_E_NOCONNECTION;
    Platform::NoteRemoval(*this, leaving.mapped().Get());
    return S_OK;
}

HRESULT ConnectionPoint::EnumConnections(IEnumConnections** connections) {
    if (!connections)
        return E_POINTER;
    *connections = MakeObject<Connections>(CurrentSinks()).Detach();
    return S_OK;
}

Variant ConnectionPoint::Fire(DISPID member, std::initializer_list<VARIANT> arguments) {
    const ComPtr<IUnknown> keepAlive(this);
    Variant answer;
    for (const auto& [cookie, sink] : CurrentSinks()) {
        if (!IsConnected(cookie))
            continue;

        Variant result;
        try {
            if (sink->Invoke(member, arguments, &result) == RPC_E_DISCONNECTED)
                Unadvise(cookie);
        } catch (...) {
            continue; // counts as the sink's failure, which is ignored
        }
        if (result.vt != VT_EMPTY)
            answer = std::move(result);
    }
    return answer;
}

ConnectionPoint::Sinks ConnectionPoint::CurrentSinks() {
    const std::lock_guard lock(m_mutex);
    return m_sinks;
}

bool ConnectionPoint::IsConnected(DWORD cookie) {
    const std::lock_guard lock(m_mutex);
    return m_sinks.contains(cookie);
}

HRESULT AtlAdvise(IUnknown* source, IUnknown* sink, const IID& events, DWORD* cookie) {
    ComPtr<IConnectionPoint> point;
    const HRESULT found = FindPoint(source, events, point);
    return FAILED(found) ? found : point->Advise(sink, cookie);
}

HRESULT AtlUnadvise(IUnknown* source, const IID& events, DWORD cookie) {
    ComPtr<IConnectionPoint> point;
    const HRESULT found = FindPoint(source, events, point);
    return FAILED(found) ? found : point->Unadvise(cookie);
}
