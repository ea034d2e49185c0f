#include "platform/objects/Dispatch.h"

Variant Platform::EventArgument(std::span<const VARIANT> arguments, std::size_t index, VARTYPE type, const IID& iid) {
    if (index >= arguments.size())
        throw _com_error(DISP_E_BADPARAMCOUNT);
    if (type == VT_VARIANT)
        return arguments[index];

    const Variant value = Variant(arguments[index]).As(type);
    if (type != VT_UNKNOWN || !value.punkVal)
        return value;

    Variant face(static_cast<IUnknown*>(nullptr));
    ThrowIfFailed(value.punkVal->QueryInterface(iid, &face.handle), iid);
    return face;
}

HRESULT Platform::CaughtResult() noexcept {
    try {
        throw;
    } catch (const _com_error& error) {
        return error.Error();
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    } catch (...) {
        return E_FAIL;
    }
}
