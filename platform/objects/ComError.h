#pragma once

#include "platform/objects/Unknown.h"

#include <stdexcept>

constexpr HRESULT E_ABORT = 0x80004004;
constexpr HRESULT E_UNEXPECTED = 0x8000FFFF;
constexpr HRESULT E_ACCESSDENIED = 0x80070005;
constexpr HRESULT DISP_E_MEMBERNOTFOUND = 0x80020003;
constexpr HRESULT DISP_E_PARAMNOTFOUND = 0x80020004;
constexpr HRESULT DISP_E_TYPEMISMATCH = 0x80020005;
constexpr HRESULT DISP_E_EXCEPTION = 0x80020009;
constexpr HRESULT DISP_E_OVERFLOW = 0x8002000A;
constexpr HRESULT DISP_E_BADINDEX = 0x8002000B;
constexpr HRESULT DISP_E_BADPARAMCOUNT = 0x8002000E;
constexpr HRESULT TYPE_E_CANTLOADLIBRARY = 0x80029C4A;
constexpr HRESULT CLASS_E_NOAGGREGATION = 0x80040110;
constexpr HRESULT REGDB_E_CLASSNOTREG = 0x80040154;
constexpr HRESULT CO_E_CLASSSTRING = 0x800401F3;
constexpr HRESULT CO_E_SERVER_EXEC_FAILURE = 0x80080005;
constexpr HRESULT CONNECT_E_NOCONNECTION = 0x80040200;
constexpr HRESULT CONNECT_E_CANNOTCONNECT = 0x80040202;
constexpr HRESULT RPC_E_INVALID_DATA = 0x8001000F;
/// The object's thread or process has ended.
constexpr HRESULT RPC_E_DISCONNECTED = 0x80010108;

constexpr HRESULT HRESULT_FROM_WIN32(DWORD error) {
    return error == 0 ? S_OK : static_cast<HRESULT>(0x80070000 | (error & 0xFFFF));
}

/// A failed call of an object, as an exception.
class _com_error : public std::runtime_error {
public:
    explicit _com_error(HRESULT error, const IID& iid = {});

    HRESULT Error() const { return m_error; }
    /// The interface that was called; all zeros when it was not told.
    const IID& Interface() const { return m_interface; }

private:
    HRESULT m_error;
    IID m_interface;
};

/// Gives a success back, and raises a failure as _com_error.
HRESULT ThrowIfFailed(HRESULT result, const IID& iid = {});
