#include "platform/objects/ComError.h"

#include <cstdio>

namespace {

std::string Describe(HRESULT error) {
    char text[32];
    std::snprintf(text, sizeof text, "COM error 0x%08X", static_cast<unsigned>(error));
    return text;
}

} // namespace

_com_error::_com_error(HRESULT error, const IID& iid)
    : std::runtime_error(Describe(error)), m_error(error), m_interface(iid) {}

HRESULT ThrowIfFailed(HRESULT result, const IID& iid) {
    if (FAILED(result))
        throw _com_error(result, iid);
    return result;
}
