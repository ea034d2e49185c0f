#include "platform/objects/Variant.h"

#include <algorithm>
#include <utility>

namespace {

bool IsKnown(VARTYPE type) {
    constexpr VARTYPE kTypes[] = {VT_EMPTY, VT_NULL, VT_I2,    VT_I4,   VT_R8,
                                  VT_DATE,  VT_BSTR, VT_ERROR, VT_BOOL, VT_UNKNOWN};
    return std::ranges::count(kTypes, type) != 0;
}

} // namespace

void VariantInit(VARIANT* value) {
    *value = {};
}

HRESULT VariantClear(VARIANT* value) {
    if (!value)
        return E_INVALIDARG;
    if (!IsKnown(value->vt))
        return DISP_E_BADVARTYPE;
    const VARIANT old = std::exchange(*value, {});
    if (old.vt == VT_BSTR)
        SysFreeString(old.bstrVal);
    if (old.vt == VT_UNKNOWN && old.punkVal)
        old.punkVal->Release();
    return S_OK;
}

HRESULT VariantCopy(VARIANT* target, const VARIANT* source) {
    if (!target || !source)
        return E_INVALIDARG;
    if (!IsKnown(target->vt) || !IsKnown(source->vt))
        return DISP_E_BADVARTYPE;
    VARIANT copy = *source;
    if (copy.vt == VT_BSTR && copy.bstrVal) {
        copy.bstrVal = SysAllocStringLen(copy.bstrVal, SysStringLen(copy.bstrVal));
        if (!copy.bstrVal)
            return E_OUTOFMEMORY;
    }
    if (copy.vt == VT_UNKNOWN && copy.punkVal)
        copy.punkVal->AddRef();
    std::swap(*target, copy);
    return VariantClear(&copy);
}
