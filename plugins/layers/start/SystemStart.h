#pragma once

#include "api/idl/Root.h"

#include <string>

/// For a process that was started with a layer file as its second argument: hands the file to the layers of an open
/// city. If none is open, it opens the file's own city or one that the user chooses, and starts the main program when
/// needed.
extern "C" void SystemStart();

namespace LumoLayer {

/// The same for a running program and a file of that city, whose name may be empty. Throws _com_error.
void OpenInProgram(VeskCore::IVesk& root, const std::wstring& path, std::wstring city);

} // namespace LumoLayer
