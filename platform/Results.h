#pragma once

#include "platform/Types.h"

constexpr HRESULT S_OK = 0;
/// A success that says "no" or "nothing".
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT E_NOTIMPL = 0x80004001;
constexpr HRESULT E_NOINTERFACE = 0x80004002;
constexpr HRESULT E_POINTER = 0x80004003;
constexpr HRESULT E_FAIL = 0x80004005;
constexpr HRESULT E_OUTOFMEMORY = 0x8007000E;
constexpr HRESULT E_INVALIDARG = 0x80070057;
constexpr HRESULT DISP_E_BADVARTYPE = 0x80020008;
constexpr HRESULT RPC_E_CHANGED_MODE = 0x80010106;

constexpr bool SUCCEEDED(HRESULT result) {
    return result >= 0;
}

constexpr bool FAILED(HRESULT result) {
    return result < 0;
}
