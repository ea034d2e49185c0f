#pragma once

#include "platform/objects/ComError.h"

using CLSID = GUID;

constexpr HRESULT CO_E_OBJISREG = 0x800401FC;

constexpr DWORD CLSCTX_INPROC_SERVER = 1;
constexpr DWORD CLSCTX_LOCAL_SERVER = 4;

/// Makes the objects of one class.
struct IClassFactory : IUnknown {
    static constexpr IID kIid{1, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

    virtual HRESULT CreateInstance(IUnknown* outer, const IID& iid, void** result) = 0;
};

/// Offers a class within this process; its objects are made on the calling thread. CO_E_OBJISREG when it is offered
/// already. Other processes are served by a BusServer.
HRESULT CoRegisterClassObject(const CLSID& clsid, IClassFactory* factory, DWORD* cookie);
HRESULT CoRevokeClassObject(DWORD cookie);

/// An object of a class that this process offers. Else, with CLSCTX_LOCAL_SERVER, one from the process whose name on
/// the bus is the class's "VersionIndependentProgID" in the registry; the bus starts it if need be.
HRESULT CoCreateInstance(const CLSID& clsid, IUnknown* outer, DWORD context, const IID& iid, void** result);
