#pragma once

#include "platform/objects/Variant.h"

// An array of one or two dimensions that knows its bounds and its element type, and owns its texts, references and
// VARIANTs. Dimensions count from 1; the first one varies fastest in memory. Functions with a result code answer
// E_INVALIDARG to a null array, unless they say otherwise.

struct SAFEARRAYBOUND {
    ULONG cElements;
    LONG lLbound;
};

/// The elements are zero. Null for a type that no array holds, another number of dimensions, or too little memory.
SAFEARRAY* SafeArrayCreate(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds);
SAFEARRAY* SafeArrayCreateVector(VARTYPE type, LONG lowerBound, ULONG count);

/// These accept null.
HRESULT SafeArrayDestroy(SAFEARRAY* array);
HRESULT SafeArrayCopy(const SAFEARRAY* array, SAFEARRAY** copy);
UINT SafeArrayGetDim(const SAFEARRAY* array);
UINT SafeArrayGetElemsize(const SAFEARRAY* array);

HRESULT SafeArrayGetVartype(const SAFEARRAY* array, VARTYPE* type);

/// DISP_E_BADINDEX for a dimension that the array does not have.
HRESULT SafeArrayGetLBound(const SAFEARRAY* array, UINT dimension, LONG* bound);
HRESULT SafeArrayGetUBound(const SAFEARRAY* array, UINT dimension, LONG* bound);

/// The elements stay where they are for as long as the array exists; nothing needs unlocking.
HRESULT SafeArrayAccessData(SAFEARRAY* array, void** data);

namespace Platform {

/// 0 for a type that no array holds.
UINT ElementSize(VARTYPE type);

/// Over all dimensions.
std::size_t ElementCount(const SAFEARRAY& array);

/// An element by its place in memory. The value is the array's still.
VARIANT PeekElement(const SAFEARRAY& array, std::size_t index);

/// Replaces an element by a value of the array's type; by any value in an array of VARIANTs.
void PutElement(SAFEARRAY& array, std::size_t index, Variant value);

} // namespace Platform
