#pragma once

#include "api/util/ApiCall.h"

/// Ask, for what one can do without: the answer is also empty when the call fails or there is no object.
template <class Pointer, class Method, class... Arguments>
auto AskOrNothing(const Pointer& object, Method method, const Arguments&... arguments)
    -> decltype(Ask(object, method, arguments...)) try {
    return Ask(object, method, arguments...);
} catch (const _com_error&) {
    return {};
}
