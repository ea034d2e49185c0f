#pragma once

#include <string>

namespace Platform {

/// The distribution's name and the kernel's release: "Debian GNU/Linux 12 (bookworm) 6.1.0-18-amd64".
std::wstring SystemName();

} // namespace Platform
