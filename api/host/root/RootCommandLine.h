#pragma once

#include "api/host/root/VeskRoot.h"

/// Runs a command line of the form  [-Log[:CONFIG]] [-NoSkin | -NoTheme] [-ForceFeedback] [CITY [COMMAND...]],
/// in which "/" may stand for "-". The city is a path or a name; without one it is the city that was used last, or else
/// the first known one. S_FALSE when there was nothing to open. Throws when the city does not open.
HRESULT RunRootCommandLine(VeskRoot::Impl& root, const ClientIdentityPtr& identity, VeskCore::ICommandLine& commandLine,
                           VARIANT& result);
