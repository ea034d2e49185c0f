#include "core/links/CDDEMsgWindow.h"

#include "core/text/Replace.h"
#include "platform/windows/Broadcast.h"
#include "platform/windows/Clipboard.h"
#include "platform/windows/Dde.h"
#include "platform/windows/GlobalAtoms.h"
#include "platform/windows/Input.h"
#include "platform/windows/ThreadLoop.h"

#include <utility>

namespace {

constexpr UINT kInitiateTimeOut = 1000;
constexpr DWORD kRequestTimeOut = 5000;

/// Owns one reference to an atom.
class GlobalAtom {
public:
    explicit GlobalAtom(const std::wstring& text) : m_atom(GlobalAddAtomW(text.c_str())) {}
    explicit GlobalAtom(UINT_PTR received) : m_atom(static_cast<ATOM>(received)) {}
    GlobalAtom(const GlobalAtom&) = delete;
    GlobalAtom& operator=(const GlobalAtom&) = delete;
    ~GlobalAtom() {
        if (m_atom)
            GlobalDeleteAtom(m_atom);
    }

    ATOM Get() const { return m_atom; }
    void Release() { m_atom = 0; }

private:
    ATOM m_atom;
};

/// Of an address, a quote would end the field, and what follows it could name a file for the browser to write.
std::wstring RequestItem(std::wstring address) {
    ReplaceAll(address, L"\"", L"%22");
    return L'"' + address + L"\",,0";
}

/// The partner owns the item then.
void Acknowledge(HWND partner, WPARAM self, GlobalAtom& item) {
    const LPARAM lParam = PackDDElParam(WM_DDE_ACK, 0, item.Get());
    if (PostMessageW(partner, WM_DDE_ACK, self, lParam))
        item.Release();
    else
        FreeDDElParam(WM_DDE_ACK, lParam);
}

} // namespace

bool CDDEMsgWindow::OpenUrlByDde(const std::wstring& service, const std::wstring& address) {
    const GlobalAtom serviceAtom(service);
    const GlobalAtom topic(L"WWW_OpenURL");
    const auto self = reinterpret_cast<WPARAM>(Handle());
    m_acknowledged = false;
    if (!SendMessageTimeoutW(HWND_BROADCAST, WM_DDE_INITIATE, self, MAKELPARAM(serviceAtom.Get(), topic.Get()),
                             SMTO_ABORTIFHUNG, kInitiateTimeOut, nullptr) ||
        !m_acknowledged || !Request(RequestItem(address)))
        return false;
    PostMessageW(m_server, WM_DDE_TERMINATE, self, 0);
    SetForegroundWindow(m_server);
    return true;
}

LRESULT CDDEMsgWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto sender = reinterpret_cast<HWND>(wParam);
    switch (message) {
    case WM_DDE_ACK:
        m_acknowledged = true;
        m_server = sender;
        FreeDDElParam(message, lParam); // packed when it refuses a request
        return 0;
    case WM_DDE_DATA: OnDdeData(sender, lParam); return 0;
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

/// What the data say doesn't matter, only that they came.
void CDDEMsgWindow::OnDdeData(HWND sender, LPARAM lParam) {
    UINT_PTR block = 0;
    UINT_PTR itemAtom = 0;
    UnpackDDElParam(WM_DDE_DATA, lParam, &block, &itemAtom);
    FreeDDElParam(WM_DDE_DATA, lParam);
    m_dataReceived = true;

    GlobalAtom item(itemAtom);
    const auto data = reinterpret_cast<HGLOBAL>(block);
    if (GlobalSize(data) < sizeof(DDEDATA))
        return;
    const DDEDATA head = *static_cast<const DDEDATA*>(GlobalLock(data));
    GlobalUnlock(data);
    if (head.fAckReq)
        Acknowledge(sender, reinterpret_cast<WPARAM>(Handle()), item);
    if (head.fRelease)
        GlobalFree(data);
}

bool CDDEMsgWindow::Request(const std::wstring& item) {
    GlobalAtom atom(item);
    if (!PostMessageW(m_server, WM_DDE_REQUEST, reinterpret_cast<WPARAM>(Handle()), MAKELPARAM(CF_TEXT, atom.Get())))
        return false;
    m_acknowledged = m_dataReceived = false;
    AwaitAnswer();
    if (m_dataReceived)
        atom.Release(); // the browser's now
    return m_dataReceived;
}

void CDDEMsgWindow::AwaitAnswer() {
    const DWORD start = GetTickCount();
    for (DWORD passed = 0; passed < kRequestTimeOut; passed = GetTickCount() - start) {
        if (MsgWaitForMultipleObjects(0, nullptr, FALSE, kRequestTimeOut - passed, QS_ALLINPUT) != WAIT_OBJECT_0)
            return;
        Platform::HandleWaitingMessages();
        if (m_acknowledged || m_dataReceived)
            return;
    }
}
