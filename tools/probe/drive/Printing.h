#pragma once

#include "testing/PrintServer.h"
#include "tools/probe/drive/Script.h"

namespace Probe::Drive {

/// Plays a step about printers or their jobs; any other is left alone. Files are saved in the folder. A step that
/// fails throws std::runtime_error.
void PlayPrintingStep(const Step& step, Testing::PrintServer& server, const std::filesystem::path& folder);

} // namespace Probe::Drive
