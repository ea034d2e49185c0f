#pragma once

#include "platform/objects/ComError.h"
#include "platform/objects/ComPtr.h"
#include "platform/objects/Variant.h"

#include <optional>
#include <string>
#include <tuple>
#include <type_traits>

// The boundary of the plug-in API: errors are exceptions inside the program, and result codes outside.
//
//     HRESULT get_Caption(BSTR* caption) override { return ApiResult(caption, [&] { return m_caption; }); }
//
//     HRESULT Add(IRaster* raster) override {
//         return ApiCall([&] {
//             RequireArgument(raster);
//             m_rasters.push_back(raster);
//         });
//     }
//
//     const std::wstring caption = Ask(appearance, &IControlAppearance::get_Caption);
//     Tell(criteria, &ICriteriaSet::put_Criterion, L"text", 5);

/// Leaves the method of the API that is running with this result; every other exception means E_FAIL.
[[noreturn]] void RefuseCall(HRESULT result);

/// Refuses the call with E_INVALIDARG unless the condition holds.
template <class Condition>
void RequireArgument(const Condition& condition) {
    if (!condition)
        RefuseCall(E_INVALIDARG);
}

/// For a text that must be neither null nor empty.
inline std::wstring_view RequireText(BSTR text) {
    RequireArgument(SysStringLen(text) != 0);
    return BstrView(text);
}

/// For ApiResult, where no object means S_FALSE.
template <class Pointer>
std::optional<Pointer> FalseIfNull(Pointer object) {
    return object ? std::optional(std::move(object)) : std::nullopt;
}

namespace ApiDetail {

/// Only inside a catch block.
HRESULT ResultOfCurrentException() noexcept;

template <class T, class... Others>
constexpr bool kIsAnyOf = (std::same_as<T, Others> || ...);

template <class T>
constexpr bool kIsObjectPointer =
    std::is_pointer_v<T> && !kIsAnyOf<T, BSTR, HANDLE, HWND, HDC, HBITMAP, HFONT, HCURSOR, SAFEARRAY*>;

template <class Interface, class Class>
Interface* NewReference(const ComPtr<Class>& object) {
    if constexpr (std::convertible_to<Class*, Interface*>)
        return ComPtr<Class>(object).Detach();
    else
        return object.template As<Interface>().Detach();
}

template <class Out, class Value>
HRESULT Store(Out* out, Value value) {
    if constexpr (requires { value.has_value(); })
        return value ? Store(out, *std::move(value)) : S_FALSE;
    else if constexpr (std::same_as<Out, BSTR>)
        *out = Bstr(std::move(value)).Detach();
    else if constexpr (std::same_as<Out, VARIANT>)
        *out = Variant(std::move(value)).Detach();
    else if constexpr (std::same_as<Out, VARIANT_BOOL> && std::same_as<Value, bool>)
        *out = ToVariantBool(value);
    else if constexpr (kIsObjectPointer<Out>)
        *out = NewReference<std::remove_pointer_t<Out>>(ComPtr(std::move(value)));
    else
        *out = static_cast<Out>(value);
    return S_OK;
}

struct TextArgument {
    operator BSTR() const { return text.Get(); }
    Bstr text;
};

/// Something that converts to the parameter's type and lives until the call has returned.
template <class Parameter, class Argument>
auto Pass(const Argument& argument) {
    if constexpr (std::same_as<Parameter, BSTR> && !std::convertible_to<const Argument&, BSTR>)
        return TextArgument{Bstr(argument)};
    else if constexpr (requires { argument.Get(); })
        return Pass<Parameter>(argument.Get());
    else if constexpr (std::same_as<Parameter, VARIANT>)
        return Variant(argument);
    else
        return argument;
}

} // namespace ApiDetail

/// Runs the body of a method. It returns its result code, or nothing for S_OK.
template <class Body>
HRESULT ApiCall(Body&& body) noexcept {
    try {
        if constexpr (std::is_void_v<decltype(body())>)
            return body(), S_OK;
        else
            return body();
    } catch (...) {
        return ApiDetail::ResultOfCurrentException();
    }
}

/// The same for a body that fills `out` itself. First answers E_POINTER when that is null, and clears it otherwise.
template <class Out, class Body>
HRESULT ApiCall(Out* out, Body&& body) noexcept {
    if (!out)
        return E_POINTER;
    *out = {};
    return ApiCall(body);
}

/// The same for a body that returns the value for `out`: a number, a bool, a text, a Variant, a ComPtr, or a plain
/// pointer to an object, which gets a reference. An empty std::optional of these leaves `out` clear and gives S_FALSE.
template <class Out, class Body>
HRESULT ApiResult(Out* out, Body&& body) noexcept {
    return ApiCall(out, [&] { return ApiDetail::Store(out, body()); });
}

/// Calls a method through a pointer or a ComPtr, and gives its success code. Throws _com_error when the call fails or
/// there is no object. Texts, ComPtrs and values for a VARIANT are passed as they are.
template <class Pointer, class Interface, class... Parameters, class... Arguments>
HRESULT Tell(const Pointer& object, HRESULT (Interface::*method)(Parameters...), const Arguments&... arguments) {
    if (!object)
        throw _com_error(E_POINTER, Interface::kIid);
    Interface* const target = std::to_address(object);
    return ThrowIfFailed((target->*method)(ApiDetail::Pass<Parameters>(arguments)...), Interface::kIid);
}

/// The same for a method whose last parameter is its result, which comes as a std::wstring, a Variant, a ComPtr or a
/// plain value. After S_FALSE it is empty, as is a text of one U+0000, which plug-ins give for an empty one.
template <class Pointer, class Interface, class... Parameters, class... Arguments>
auto Ask(const Pointer& object, HRESULT (Interface::*method)(Parameters...), const Arguments&... arguments) {
    using Out = std::remove_pointer_t<std::tuple_element_t<sizeof...(Arguments), std::tuple<Parameters...>>>;
    if constexpr (std::same_as<Out, BSTR>) {
        Bstr text;
        Tell(object, method, arguments..., text.Receive());
        return text.View() == std::wstring_view(L"", 1) ? std::wstring() : std::wstring(text.View());
    } else if constexpr (std::same_as<Out, VARIANT>) {
        Variant value;
        Tell(object, method, arguments..., value.Receive());
        return value;
    } else if constexpr (ApiDetail::kIsObjectPointer<Out>) {
        ComPtr<std::remove_pointer_t<Out>> result;
        Tell(object, method, arguments..., result.Receive());
        return result;
    } else {
        Out value{};
        Tell(object, method, arguments..., &value);
        return value;
    }
}

/// Another interface of an object that came as a plain pointer; empty for null and when it has none.
template <class Interface, class Class>
ComPtr<Interface> QueryAs(Class* object) {
    return ComPtr<Class>(object).template As<Interface>();
}
