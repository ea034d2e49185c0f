#pragma once

/// Gives the system back what the program has freed, also where other memory lies above it. Takes some milliseconds.
void ReturnFreeMemory();
