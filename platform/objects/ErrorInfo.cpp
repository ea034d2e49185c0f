#include "platform/objects/ErrorInfo.h"

#include "platform/objects/Object.h"

namespace {

thread_local ComPtr<IErrorInfo> threadInfo;

class ErrorInfo final : public Object<IErrorInfo> {
public:
    explicit ErrorInfo(std::wstring description) : m_description(std::move(description)) {}

    HRESULT GetDescription(BSTR* description) override {
        if (!description)
            return E_POINTER;
        *description = SysAllocStringLen(m_description.data(), static_cast<UINT>(m_description.size()));
        return *description ? S_OK : E_OUTOFMEMORY;
    }

private:
    const std::wstring m_description;
};

} // namespace

HRESULT SetErrorInfo(ULONG, IErrorInfo* info) {
    threadInfo = info;
    return S_OK;
}

HRESULT GetErrorInfo(ULONG, IErrorInfo** info) {
    if (!info)
        return E_POINTER;
    *info = std::exchange(threadInfo, nullptr).Detach();
    return *info ? S_OK : S_FALSE;
}

ComPtr<IErrorInfo> Platform::MakeErrorInfo(std::wstring description) {
    return MakeObject<ErrorInfo>(std::move(description));
}

std::wstring Platform::TakeErrorDescription() {
    ComPtr<IErrorInfo> info;
    Bstr description;
    if (GetErrorInfo(0, info.Receive()) == S_OK)
        info->GetDescription(description.Receive());
    return std::wstring(description.View());
}
