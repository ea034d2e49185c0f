#include "api/util/ApiCall.h"

// Plug-ins get this file too, and have no log.
#if __has_include("core/log/Log.h")
#include "core/log/Log.h"

static void TraceFailure(const char* reason) {
    VeskLog::Log<VeskLog::TRACE>(L"VeskCore") << "call failed: " << reason;
}
#else
static void TraceFailure(const char*) {}
#endif

namespace {

/// Apart from _com_error, so that the failure of a call which the body makes does not become the body's own result.
class Refusal : public _com_error {
public:
    using _com_error::_com_error;
};

} // namespace

void RefuseCall(HRESULT result) {
    throw Refusal(result);
}

HRESULT ApiDetail::ResultOfCurrentException() noexcept {
    try {
        throw;
    } catch (const Refusal& refusal) {
        TraceFailure(refusal.what());
        return refusal.Error();
    } catch (const std::exception& error) {
        TraceFailure(error.what());
        return E_FAIL;
    } catch (...) {
        return E_FAIL;
    }
}
