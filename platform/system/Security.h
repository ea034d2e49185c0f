#pragma once

#include "platform/Types.h"

constexpr DWORD SECURITY_DESCRIPTOR_REVISION = 1;

/// The only access list there is is the null one, which lets everybody in. Named objects do not look at it: their
/// prefix says who shares them.
struct SECURITY_DESCRIPTOR {
    DWORD Revision;
    BOOL DaclPresent;
    const void* Dacl;
};

struct SECURITY_ATTRIBUTES {
    DWORD nLength;
    SECURITY_DESCRIPTOR* lpSecurityDescriptor;
    BOOL bInheritHandle;
};

/// Whether the process runs as root.
BOOL IsUserAnAdmin();
