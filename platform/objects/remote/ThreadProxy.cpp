#include "platform/objects/remote/ThreadProxy.h"

#include "platform/objects/GlobalInterfaceTable.h"
#include "platform/objects/remote/CallQueue.h"
#include "platform/objects/remote/RemoteObject.h"

namespace Platform {
namespace {

class ThreadProxy;

struct ProxyTable {
    std::mutex mutex;
    std::map<IUnknown*, ThreadProxy*> byObject;
};

ProxyTable& Proxies() {
    static auto& table = *new ProxyTable; // threads may still run at exit
    return table;
}

class ThreadProxy final : public RemoteObject {
public:
    static ComPtr<IUnknown> Of(const ComPtr<IUnknown>& identity) {
        std::shared_ptr<CallQueue> home = CallQueue::Current();
        const std::lock_guard lock(Proxies().mutex);
        ThreadProxy*& known = Proxies().byObject[identity.Get()];
        if (!known || !known->TryAddRef())
            known = new ThreadProxy(identity, std::move(home));

        ComPtr<IUnknown> proxy;
        *proxy.Receive() = known;
        return proxy;
    }

    ComPtr<IUnknown> ForThisThread() { return m_home->IsCurrent() ? m_object : this; }

    HRESULT Call(const TypeInfo& type, const MemberInfo& member, CallValues& values) override {
        HRESULT result = RPC_E_DISCONNECTED;
        ReplaceObjects(values, ForAnyThread);
        m_home->Run([&] { result = CallAtHome(type, member, values); });
        ReplaceObjects(values, Platform::ForThisThread);
        return result;
    }

private:
    ThreadProxy(ComPtr<IUnknown> object, std::shared_ptr<CallQueue> home)
        : m_object(std::move(object)), m_home(std::move(home)) {}

    ~ThreadProxy() override {
        Unlist();
        if (!m_home->IsCurrent())
            m_home->Post([released = std::move(m_object)] {});
    }

    void Unlist() {
        const std::lock_guard lock(Proxies().mutex);
        const auto found = Proxies().byObject.find(m_object.Get());
        if (found != Proxies().byObject.end() && found->second == this)
            Proxies().byObject.erase(found);
    }

    HRESULT CallAtHome(const TypeInfo& type, const MemberInfo& member, CallValues& values) try {
        ReplaceObjects(values, Platform::ForThisThread);
        const HRESULT result = CallMember(*m_object.Get(), type, member, values);
        ReplaceObjects(values, ForAnyThread);
        return result;
    } catch (...) {
        values.clear();
        return CaughtResult();
    }

    bool Has(const TypeInfo& type) override {
        HRESULT result = RPC_E_DISCONNECTED;
        m_home->Run([&] {
            ComPtr<IUnknown> face;
            result = m_object->QueryInterface(type.guid, reinterpret_cast<void**>(face.Receive()));
        });
        return result != E_NOINTERFACE && SUCCEEDED(ThrowIfFailed(result));
    }

    ComPtr<IUnknown> m_object;
    const std::shared_ptr<CallQueue> m_home;
};

} // namespace

ComPtr<IUnknown> ForAnyThread(IUnknown& object) {
    const ComPtr<IUnknown> identity = IdentityOf(object);
    if (dynamic_cast<ThreadProxy*>(identity.Get()) || identity.As<IAgileObject>())
        return identity;
    return ThreadProxy::Of(identity);
}

ComPtr<IUnknown> ForThisThread(IUnknown& standIn) {
    auto* proxy = dynamic_cast<ThreadProxy*>(&standIn);
    return proxy ? proxy->ForThisThread() : &standIn;
}

} // namespace Platform
