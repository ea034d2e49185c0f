#include "platform/objects/SafeArray.h"

#include "platform/objects/ComError.h"

#include <cstring>
#include <memory>
#include <vector>

struct SAFEARRAY {
    VARTYPE type;
    std::vector<SAFEARRAYBOUND> bounds;
    std::vector<BYTE> data;
};

namespace {

bool OwnsElements(const SAFEARRAY& array) {
    return array.type == VT_BSTR || array.type == VT_UNKNOWN || array.type == VT_DISPATCH || array.type == VT_VARIANT;
}

/// Where a VARIANT has the bytes of such an array's element.
void* ElementIn(VARIANT& value, const SAFEARRAY& array) {
    return array.type == VT_VARIANT ? static_cast<void*>(&value) : &value.bVal;
}

HRESULT CheckBoundQuery(const SAFEARRAY* array, UINT dimension, const LONG* bound) {
    if (!array || !bound)
        return E_INVALIDARG;
    return dimension >= 1 && dimension <= array->bounds.size() ? S_OK : DISP_E_BADINDEX;
}

} // namespace

UINT Platform::ElementSize(VARTYPE type) {
    switch (type) {
    case VT_UI1: return sizeof(BYTE);
    case VT_I2:
    case VT_BOOL: return sizeof(SHORT);
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_ERROR: return sizeof(LONG);
    case VT_R8:
    case VT_DATE: return sizeof(double);
    case VT_BSTR:
    case VT_DISPATCH:
    case VT_UNKNOWN: return sizeof(void*);
    case VT_VARIANT: return sizeof(VARIANT);
    default: return 0;
    }
}

std::size_t Platform::ElementCount(const SAFEARRAY& array) {
    return array.data.size() / ElementSize(array.type);
}

VARIANT Platform::PeekElement(const SAFEARRAY& array, std::size_t index) {
    const UINT size = ElementSize(array.type);
    VARIANT value{.vt = array.type};
    std::memcpy(ElementIn(value, array), &array.data.at(index * size), size);
    return value;
}

void Platform::PutElement(SAFEARRAY& array, std::size_t index, Variant value) {
    const UINT size = ElementSize(array.type);
    VARIANT old = PeekElement(array, index);
    VARIANT fresh = value.Detach();
    std::memcpy(&array.data[index * size], ElementIn(fresh, array), size);
    VariantClear(&old);
}

SAFEARRAY* SafeArrayCreate(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds) {
    constexpr std::uint64_t kMostBytes = 1u << 31;
    std::uint64_t size = Platform::ElementSize(type);
    if (size == 0 || dimensions < 1 || dimensions > 2 || !bounds)
        return nullptr;

    for (UINT index = 0; index < dimensions; ++index) {
        size *= bounds[index].cElements;
        if (size >= kMostBytes)
            return nullptr;
    }
    try {
        return new SAFEARRAY{type, {bounds, bounds + dimensions}, std::vector<BYTE>(size)};
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

SAFEARRAY* SafeArrayCreateVector(VARTYPE type, LONG lowerBound, ULONG count) {
    const SAFEARRAYBOUND bound{count, lowerBound};
    return SafeArrayCreate(type, 1, &bound);
}

HRESULT SafeArrayDestroy(SAFEARRAY* array) {
    if (array && OwnsElements(*array))
        for (std::size_t index = 0; index < Platform::ElementCount(*array); ++index)
            Platform::PutElement(*array, index, {});
    delete array;
    return S_OK;
}

HRESULT SafeArrayCopy(const SAFEARRAY* array, SAFEARRAY** copy) {
    if (!copy)
        return E_INVALIDARG;
    *copy = nullptr;
    if (!array)
        return S_OK;

    try {
        std::unique_ptr<SAFEARRAY, HRESULT (*)(SAFEARRAY*)> made(new SAFEARRAY(*array), SafeArrayDestroy);
        if (OwnsElements(*array)) {
            made->data.assign(made->data.size(), 0);
            for (std::size_t index = 0; index < Platform::ElementCount(*array); ++index)
                Platform::PutElement(*made, index, Platform::PeekElement(*array, index));
        }
        *copy = made.release();
        return S_OK;
    } catch (const std::exception&) {
        return E_OUTOFMEMORY;
    }
}

UINT SafeArrayGetDim(const SAFEARRAY* array) {
    return array ? static_cast<UINT>(array->bounds.size()) : 0;
}

UINT SafeArrayGetElemsize(const SAFEARRAY* array) {
    return array ? Platform::ElementSize(array->type) : 0;
}

HRESULT SafeArrayGetVartype(const SAFEARRAY* array, VARTYPE* type) {
    if (!array || !type)
        return E_INVALIDARG;
    *type = array->type;
    return S_OK;
}

HRESULT SafeArrayGetLBound(const SAFEARRAY* array, UINT dimension, LONG* bound) {
    const HRESULT result = CheckBoundQuery(array, dimension, bound);
    if (SUCCEEDED(result))
        *bound = array->bounds[dimension - 1].lLbound;
    return result;
}

HRESULT SafeArrayGetUBound(const SAFEARRAY* array, UINT dimension, LONG* bound) {
    const HRESULT result = CheckBoundQuery(array, dimension, bound);
    if (SUCCEEDED(result))
        *bound = static_cast<LONG>(array->bounds[dimension - 1].lLbound + array->bounds[dimension - 1].cElements - 1);
    return result;
}

HRESULT SafeArrayAccessData(SAFEARRAY* array, void** data) {
    if (!array || !data)
        return E_INVALIDARG;
    *data = array->data.data();
    return S_OK;
}
