#pragma once

/// The whole life of the program, on the calling thread, which becomes the UI thread. Returns the exit code: 0, 1 when
/// it could not start or found no city, 2 for a bad command line. Call it once in a process.
int VeskMain(int argc, char** argv);
