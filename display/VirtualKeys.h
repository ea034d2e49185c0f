#pragma once

namespace Platform {

/// The virtual key for a key event's symbol and hardware code; 0 for a key that has none.
int VirtualKeyOf(unsigned symbol, unsigned hardwareCode);

} // namespace Platform
