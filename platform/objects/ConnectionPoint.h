#pragma once

#include "platform/objects/ComPtr.h"
#include "platform/objects/Dispatch.h"

#include <initializer_list>
#include <map>
#include <mutex>
#include <vector>

struct IConnectionPoint;
struct IConnectionPointContainer;

/// The enumerators show what there was when they were made. Next answers S_FALSE, with nothing, at the end.
struct IEnumConnections : IUnknown {
    static constexpr IID kIid{0xB196B287, 0xBAB4, 0x101A, {0xB6, 0x9C, 0x00, 0xAA, 0x00, 0x34, 0x1D, 0x07}};

    virtual HRESULT Next(IUnknown** sink, DWORD* cookie) = 0;
};

struct IEnumConnectionPoints : IUnknown {
    static constexpr IID kIid{0xB196B285, 0xBAB4, 0x101A, {0xB6, 0x9C, 0x00, 0xAA, 0x00, 0x34, 0x1D, 0x07}};

    virtual HRESULT Next(IConnectionPoint** point) = 0;
};

/// Where sinks subscribe to one event interface of an object.
struct IConnectionPoint : IUnknown {
    static constexpr IID kIid{0xB196B286, 0xBAB4, 0x101A, {0xB6, 0x9C, 0x00, 0xAA, 0x00, 0x34, 0x1D, 0x07}};

    virtual HRESULT GetConnectionInterface(IID* iid) = 0;
    virtual HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) = 0;
    /// CONNECT_E_CANNOTCONNECT for a sink without the event interface. The cookie is never 0.
    virtual HRESULT Advise(IUnknown* sink, DWORD* cookie) = 0;
    /// CONNECT_E_NOCONNECTION for an unknown cookie.
    virtual HRESULT Unadvise(DWORD cookie) = 0;
    virtual HRESULT EnumConnections(IEnumConnections** connections) = 0;
};

struct IConnectionPointContainer : IUnknown {
    static constexpr IID kIid{0xB196B284, 0xBAB4, 0x101A, {0xB6, 0x9C, 0x00, 0xAA, 0x00, 0x34, 0x1D, 0x07}};

    virtual HRESULT EnumConnectionPoints(IEnumConnectionPoints** points) = 0;
    /// CONNECT_E_NOCONNECTION for events that the object does not have.
    virtual HRESULT FindConnectionPoint(const IID& iid, IConnectionPoint** point) = 0;
};

/// Makes an object a source of events. List it among the object's interfaces, and give the object one member for each
/// event interface:
///
///     class Bases : public Object<IBaseCollection, ConnectionPointContainer> {
///         CProxy_IBaseCollectionEvents m_events{*this};
class ConnectionPointContainer : public IConnectionPointContainer {
public:
    HRESULT EnumConnectionPoints(IEnumConnectionPoints** points) override;
    HRESULT FindConnectionPoint(const IID& iid, IConnectionPoint** point) override;

private:
    friend class ConnectionPoint;
    std::vector<class ConnectionPoint*> m_points;
};

/// The sinks of one event interface. It is a member of its container, and shares that one's count of references.
/// Any thread may subscribe and fire.
class ConnectionPoint : public IConnectionPoint {
public:
    ConnectionPoint(ConnectionPointContainer& container, const IID& events);
    ConnectionPoint(const ConnectionPoint&) = delete;
    ConnectionPoint& operator=(const ConnectionPoint&) = delete;

    HRESULT QueryInterface(const IID& iid, void** result) override;
    ULONG AddRef() override { return m_container.AddRef(); }
    ULONG Release() override { return m_container.Release(); }

    HRESULT GetConnectionInterface(IID* iid) override;
    HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) override;
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override;
    HRESULT Unadvise(DWORD cookie) override;
    HRESULT EnumConnections(IEnumConnections** connections) override;

protected:
    /// Calls the sinks in the order of their coming. One that leaves meanwhile is not called, one that comes is not
    /// yet; one whose thread or process has ended is dropped. Gives the last result that was not empty.
    Variant Fire(DISPID member, std::initializer_list<VARIANT> arguments);

private:
    friend class ConnectionPointContainer;
    using Sinks = std::map<DWORD, ComPtr<IDispatch>>;

    Sinks CurrentSinks();
    bool IsConnected(DWORD cookie);

    ConnectionPointContainer& m_container;
    const IID m_events;
    std::mutex m_mutex;
    Sinks m_sinks;
    DWORD m_lastCookie = 0;
};

/// Subscribe a sink to events of an object, and end that.
HRESULT AtlAdvise(IUnknown* source, IUnknown* sink, const IID& events, DWORD* cookie);
HRESULT AtlUnadvise(IUnknown* source, const IID& events, DWORD cookie);
