#include "plugins/lan/api/JQCommon.h"

#include "platform/objects/ConnectionPoint.h"

namespace LumoLan {

void TJQImplementor::BeforeDestruction() noexcept {
    ApiCall([&] { Fire(OnDestroy, *this); });
    ApiCall([&] { Terminate(); });
}

/// Receives the events of one interface for a wrapper.
class TJQEventhandler final : public ExtendedObject<TJQComObject, IDispatch> {
public:
    TJQEventhandler(TJQClassWrapper& owner, IUnknown* source, const IID& events) : m_owner(&owner), m_iid(events) {
        const auto container = QueryAs<IConnectionPointContainer>(source);
        if (!container)
            throw std::runtime_error("TJQEventhandler: Не удалось получить IConnectionPointContainer");
        if (FAILED(container->FindConnectionPoint(m_iid, m_point.Receive())) || !m_point)
            throw std::runtime_error("TJQEventhandler: Не удалось получить IConnectionPoint");
        if (FAILED(m_point->Advise(Unk(), &m_cookie)))
            throw std::runtime_error("TJQEventhandler: Не удалось подключиться к точке событий");
    }

    void Disconnect() {
        m_owner = nullptr;
        m_point->Unadvise(m_cookie);
        m_point = nullptr;
    }

    HRESULT Invoke(LONG member, std::span<const VARIANT> arguments, VARIANT*) override {
        return ApiCall([&] { return m_owner ? m_owner->DispatchEvent(member, arguments) : S_OK; });
    }

private:
    IUnknown* FindInterface(const IID& iid) override { return iid == m_iid ? static_cast<IDispatch*>(this) : nullptr; }

    TJQClassWrapper* m_owner;
    const IID m_iid;
    ComPtr<IConnectionPoint> m_point;
    DWORD m_cookie = 0;
};

TJQClassWrapper::TJQClassWrapper(IUnknown* source, const IID* events) {
    if (events)
        m_events = MakeObject<TJQEventhandler>(*this, source, *events);
}

TJQClassWrapper::~TJQClassWrapper() {
    if (m_events)
        m_events->Disconnect();
}

std::wstring Transliterate(std::wstring_view text) {
    static constexpr std::wstring_view kLower = L"абвгдеёжзийклмнопрстуфхцчшщъыьэюя";
    static constexpr std::wstring_view kUpper = L"АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ";
    static constexpr const wchar_t* kLatin[] = {
        L"a", L"b", L"v", L"g", L"d", L"e",  L"e",  L"zh", L"z",  L"i",    L"y", L"k", L"l", L"m", L"n",  L"o", L"p",
        L"r", L"s", L"t", L"u", L"f", L"kh", L"ts", L"ch", L"sh", L"shch", L"",  L"y", L"",  L"e", L"yu", L"ya"};
    std::wstring latin;
    for (const wchar_t unit : text) {
        const std::size_t lower = kLower.find(unit);
        const std::size_t upper = kUpper.find(unit);
        const std::size_t start = latin.size();
        if (lower == kLower.npos && upper == kUpper.npos)
            latin += unit;
        else
            latin += kLatin[std::min(lower, upper)];
        if (upper != kUpper.npos && start < latin.size())
            latin[start] += L'A' - L'a';
    }
    return latin;
}

std::wstring ExtractName(std::wstring_view path, bool withExtension) {
    const std::wstring_view name = path.substr(path.find_last_of(L"\\/") + 1);
    return std::wstring(withExtension ? name : name.substr(0, name.rfind(L'.')));
}

} // namespace LumoLan
