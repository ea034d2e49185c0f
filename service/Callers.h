#pragma once

#include "platform/Types.h"

/// Whether the service works for the user with that number: root, or a person's account. Accounts of the system's own
/// services are refused.
bool MayCallService(DWORD user);
