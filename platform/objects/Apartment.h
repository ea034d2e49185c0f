#pragma once

#include "platform/Results.h"

constexpr DWORD COINIT_MULTITHREADED = 0;
constexpr DWORD COINIT_APARTMENTTHREADED = 2;

/// Fixes the calling thread's threading model until every success has had its CoUninitialize. S_FALSE when the thread
/// has that model already, RPC_E_CHANGED_MODE when it has the other.
HRESULT CoInitializeEx(void* reserved, DWORD model);
void CoUninitialize();
