#include "api/util/values/PointLists.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "platform/objects/SafeArray.h"

#include <span>

namespace VeskUtil {

namespace {

using Points = std::vector<jqMap::tagGeoPoint>;

bool IsAbsent(const VARIANT& list) {
    return list.vt == VT_EMPTY || list.vt == VT_NULL || (list.vt == VT_ERROR && list.scode == DISP_E_PARAMNOTFOUND);
}

std::int64_t LengthOf(const SAFEARRAY* array, UINT dimension) {
    LONG lower = 0, upper = 0;
    ThrowIfFailed(SafeArrayGetLBound(array, dimension, &lower));
    ThrowIfFailed(SafeArrayGetUBound(array, dimension, &upper));
    return std::int64_t{upper} - lower + 1;
}

/// Refuses an array that holds something else than the VARIANT around it says.
template <class Element>
std::span<const Element> ElementsOf(const VARIANT& list) {
    VARTYPE type = VT_EMPTY;
    void* data = nullptr;
    ThrowIfFailed(SafeArrayGetVartype(list.parray, &type));
    RequireArgument(SafeArrayGetElemsize(list.parray) == sizeof(Element));
    RequireArgument((type == VT_UNKNOWN) == std::is_pointer_v<Element>);
    ThrowIfFailed(SafeArrayAccessData(list.parray, &data));
    return {static_cast<const Element*>(data), Platform::ElementCount(*list.parray)};
}

void AppendObject(Points& points, IUnknown* object) {
    points.push_back(ReadMapPoint(QueryAs<VeskCore::IMapPoint>(object)));
}

template <class Number>
void AppendPairs(Points& points, std::span<const Number> numbers) {
    const auto rounded = [](double number) { return jqMap::ToCoordinate(std::floor(number + 0.5)); };
    RequireArgument(numbers.size() % 2 == 0);
    for (std::size_t index = 0; index < numbers.size(); index += 2)
        points.push_back({rounded(numbers[index]), rounded(numbers[index + 1])});
}

HRESULT AppendArray(Points& points, const VARIANT& list) {
    const UINT dimensions = SafeArrayGetDim(list.parray);
    RequireArgument(dimensions == 1 || dimensions == 2);
    if (LengthOf(list.parray, 1) == 0)
        return S_FALSE;
    RequireArgument(dimensions == 1 || LengthOf(list.parray, 2) == 2);

    if (list.vt == (VT_ARRAY | VT_I4) || list.vt == (VT_ARRAY | VT_INT)) {
        AppendPairs(points, ElementsOf<std::int32_t>(list));
    } else if (list.vt == (VT_ARRAY | VT_R8)) {
        AppendPairs(points, ElementsOf<double>(list));
    } else {
        RequireArgument(list.vt == (VT_ARRAY | VT_UNKNOWN) && dimensions == 1);
        for (IUnknown* object : ElementsOf<IUnknown*>(list))
            AppendObject(points, object);
    }
    return S_OK;
}

HRESULT AppendSizes(std::vector<std::int32_t>& sizes, const VARIANT& list) {
    RequireArgument((list.vt & VT_ARRAY) && SafeArrayGetDim(list.parray) == 1);
    if (LengthOf(list.parray, 1) == 0)
        return S_FALSE;

    if (list.vt == (VT_ARRAY | VT_I2)) {
        std::ranges::copy(ElementsOf<std::int16_t>(list), std::back_inserter(sizes));
    } else {
        RequireArgument(list.vt == (VT_ARRAY | VT_I4) || list.vt == (VT_ARRAY | VT_INT));
        std::ranges::copy(ElementsOf<std::int32_t>(list), std::back_inserter(sizes));
    }
    return S_OK;
}

HRESULT BlameArgument(HRESULT result) {
    return FAILED(result) ? E_INVALIDARG : result;
}

} // namespace

HRESULT FillPointContainer(Points& points, const VARIANT& list) {
    if (IsAbsent(list))
        return S_FALSE;
    if (list.vt == VT_UNKNOWN)
        return BlameArgument(ApiCall([&] { AppendObject(points, list.punkVal); }));
    if (list.vt & VT_ARRAY)
        return BlameArgument(ApiCall([&] { return AppendArray(points, list); }));
    return E_INVALIDARG;
}

HRESULT FillPartContainer(std::vector<std::int32_t>& sizes, const VARIANT& list) {
    return IsAbsent(list) ? S_FALSE : BlameArgument(ApiCall([&] { return AppendSizes(sizes, list); }));
}

} // namespace VeskUtil
