#pragma once

#include "platform/objects/ComError.h"

using CLSID = GUID;

constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = 0x80040111;
constexpr HRESULT CO_E_OBJISREG = 0x800401FC;
constexpr HRESULT CO_E_SERVER_STOPPING = 0x80080008;

constexpr DWORD CLSCTX_INPROC_SERVER = 1;
constexpr DWORD CLSCTX_LOCAL_SERVER = 4;
constexpr DWORD CLSCTX_ALL = CLSCTX_INPROC_SERVER | CLSCTX_LOCAL_SERVER;

/// Makes the objects of one class.
struct IClassFactory : IUnknown {
    static constexpr IID kIid{1, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

    virtual HRESULT CreateInstance(IUnknown* outer, const IID& iid, void** result) = 0;
};

/// Offers a class within this process; its objects are made on the calling thread. CO_E_OBJISREG when it is offered
/// already. Other processes are served by a BusServer.
HRESULT CoRegisterClassObject(const CLSID& clsid, IClassFactory* factory, DWORD* cookie);
HRESULT CoRevokeClassObject(DWORD cookie);

/// An object of a class that this process offers. Else, with CLSCTX_INPROC_SERVER, one from the library that is the
/// class's "InprocServer32" in the registry. Else, with CLSCTX_LOCAL_SERVER, one from the process whose name on the bus
/// is the class's "VersionIndependentProgID"; the bus starts it if need be. That is the machine's bus for a service,
/// whose AppID has the value "LocalService".
HRESULT CoCreateInstance(const CLSID& clsid, IUnknown* outer, DWORD context, const IID& iid, void** result);

/// Unloads the libraries that CoCreateInstance has loaded and whose DllCanUnloadNow answers S_OK, but for those with
/// interfaces of their own.
void CoFreeUnusedLibraries();

/// The id that is registered under a class's name, such as "VeskCore.Vesk"; CO_E_CLASSSTRING when there is none.
HRESULT CLSIDFromProgID(const wchar_t* progId, CLSID* clsid);
/// From an id in braces; CO_E_CLASSSTRING for any other text.
HRESULT CLSIDFromString(const wchar_t* text, CLSID* clsid);

// What a library with classes exports. Without the second it is never unloaded.
extern "C" HRESULT DllGetClassObject(const CLSID& clsid, const IID& iid, void** result);
extern "C" HRESULT DllCanUnloadNow();
