#include "update/installer/ComInitWrapper.h"

#include "core/log/Log.h"

ComInitWrapper::ComInitWrapper(DWORD flags) : m_result(CoInitializeEx(nullptr, flags)) {
    if (FAILED(m_result))
        VeskLog::Log<VeskLog::lvl::ERROR>(L"Installer")
            << "COM init failed, hresult=" << static_cast<std::int32_t>(m_result);
}

ComInitWrapper::~ComInitWrapper() {
    if (SUCCEEDED(m_result))
        CoUninitialize();
}
