#include "platform/objects/Variant.h"

#include "platform/objects/ComError.h"
#include "platform/objects/SafeArray.h"

namespace {

bool IsKnown(VARTYPE type) {
    if (type & VT_ARRAY)
        return Platform::ElementSize(type & ~VT_ARRAY) != 0;
    return type == VT_EMPTY || type == VT_NULL || type == VT_INT_PTR ||
           (type != VT_VARIANT && Platform::ElementSize(type) != 0);
}

bool HoldsObject(const VARIANT& value) {
    return (value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH) && value.punkVal;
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
    if (old.vt & VT_ARRAY)
        SafeArrayDestroy(old.parray);
    if (HoldsObject(old))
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
    if ((copy.vt & VT_ARRAY) && FAILED(SafeArrayCopy(source->parray, &copy.parray)))
        return E_OUTOFMEMORY;
    if (HoldsObject(copy))
        copy.punkVal->AddRef();
    std::swap(*target, copy);
    return VariantClear(&copy);
}

Variant::Variant(IUnknown* object) : Variant(VARIANT{.vt = VT_UNKNOWN, .punkVal = object}) {}

Variant::Variant(const VARIANT& other) : VARIANT{} {
    ThrowIfFailed(VariantCopy(this, &other));
}

Variant Variant::As(VARTYPE type) const {
    Variant result;
    ThrowIfFailed(VariantChangeType(&result, this, 0, type));
    return result;
}
