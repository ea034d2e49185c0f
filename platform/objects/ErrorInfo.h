#pragma once

#include "platform/objects/Bstr.h"
#include "platform/objects/ComPtr.h"

/// What a failed call tells beside its result code. Whoever calls from another process gets the description too.
struct IErrorInfo : IUnknown {
    static constexpr IID kIid{0x1CF2B120, 0x547D, 0x101B, {0x8E, 0x65, 0x08, 0x00, 0x2B, 0x2B, 0xD1, 0x19}};

    virtual HRESULT GetDescription(BSTR* description) = 0;
};

/// Answers S_OK for an interface whose calls leave error information, else S_FALSE.
struct ISupportErrorInfo : IUnknown {
    static constexpr IID kIid{0xDF0B3D60, 0x548F, 0x101B, {0x8E, 0x65, 0x08, 0x00, 0x2B, 0x2B, 0xD1, 0x19}};

    virtual HRESULT InterfaceSupportsErrorInfo(const IID& iid) = 0;
};

/// Makes it the calling thread's error information; null clears that.
HRESULT SetErrorInfo(ULONG reserved, IErrorInfo* info);
/// Takes the error information from the calling thread. S_FALSE and null when there is none.
HRESULT GetErrorInfo(ULONG reserved, IErrorInfo** info);

namespace Platform {

ComPtr<IErrorInfo> MakeErrorInfo(std::wstring description);

/// The description of the calling thread's error information, which it takes; empty when there is none.
std::wstring TakeErrorDescription();

} // namespace Platform
