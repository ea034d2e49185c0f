#include "api/map/CalloutTabEvents.h"

#include "core/log/Log.h"
#include "platform/objects/ConnectionPoint.h"
#include "platform/objects/Object.h"
#include "platform/sync/Clock.h"

using namespace VeskCore;

namespace {

constexpr DWORD kCompactionInterval = 15000;

class CalloutTabCOMObjectEventHandler final : public Object<ICalloutTabEventInt, CalloutTabEventsSink> {
public:
    HRESULT Advise(ICalloutTab* tab) override {
        const ComPtr<ICalloutTab> next(tab);
        Unadvise();
        if (!next)
            return E_INVALIDARG;

        m_tab = next;
        return AtlAdvise(tab, static_cast<ICalloutTabEventInt*>(this), _ICalloutTabEvents::kIid, &m_cookie);
    }

    void Unadvise() override {
        if (const ComPtr<ICalloutTab> tab = std::exchange(m_tab, nullptr))
            AtlUnadvise(tab.Get(), _ICalloutTabEvents::kIid, m_cookie);
    }

    void SetCallback(std::shared_ptr<ICalloutTabEventHandlerCallback> callback) override {
        m_callback = std::move(callback);
    }

    bool IsAdvised() const override { return static_cast<bool>(m_tab); }

private:
    void OnAction(BSTR actionId) override {
        Relay(&ICalloutTabEventHandlerCallback::OnAction, std::wstring(BstrView(actionId)));
    }

    void OnDestroyed() override {
        Relay(&ICalloutTabEventHandlerCallback::OnDestroyed);
        Unadvise();
    }

    void OnLeftMouseButtonClick(BSTR blockId) override {
        Relay(&ICalloutTabEventHandlerCallback::OnLeftMouseButtonClick, std::wstring(BstrView(blockId)));
    }

    template <class Event, class... Arguments>
    void Relay(Event event, const Arguments&... arguments) try {
        // Copies: the callback may close the callout.
        const auto callback = m_callback;
        const ComPtr<ICalloutTab> tab = m_tab;
        if (callback && tab)
            std::invoke(event, *callback, tab.Get(), arguments...);
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"Callout") << "can't handle a tab's event: " << error.what();
    }

    std::shared_ptr<ICalloutTabEventHandlerCallback> m_callback;
    ComPtr<ICalloutTab> m_tab;
    DWORD m_cookie = 0;
};

} // namespace

ComPtr<ICalloutTabEventInt> CreateCalloutTabEventHandler() {
    return MakeObject<CalloutTabCOMObjectEventHandler>();
}

CalloutTabEventContainer::CalloutTabEventContainer() : m_lastCompaction(GetTickCount()) {}

void CalloutTabEventContainer::Add(ComPtr<ICalloutTabEventInt> handler) {
    if (const DWORD now = GetTickCount(); now - m_lastCompaction >= kCompactionInterval) {
        m_lastCompaction = now;
        Compact();
    }
    m_handlers.push_back(std::move(handler));
}

void CalloutTabEventContainer::Compact() {
    std::erase_if(m_handlers, [](const auto& handler) { return !handler->IsAdvised(); });
}

void CalloutTabEventContainer::Clear() {
    for (const auto& handler : std::exchange(m_handlers, {}))
        handler->Unadvise();
}
