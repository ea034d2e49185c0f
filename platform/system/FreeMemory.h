#pragma once

/// Gives the system back what the program has freed, also where other memory lies above it. Takes some milliseconds.
void ReturnFreeMemory();

/// For the start of a program: from then on, pictures and other large blocks go back to the system as soon as they are
/// freed. Else the C library soon puts them among all others, where each leaves a hole.
void KeepLargeBlocksApart();
