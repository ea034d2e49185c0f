#pragma once

namespace UpdateUtil {

/// The name of the installation service on the machine's bus.
constexpr char kInstallationService[] = "VeskInstallService.VeskServiceInstaller";

/// Its program.
constexpr char kInstallationServiceFile[] = "VelmUpdateService";

} // namespace UpdateUtil
