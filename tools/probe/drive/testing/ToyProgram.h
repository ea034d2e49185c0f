#pragma once

namespace Testing {

/// The entry function of a small program to drive: one window, whose drawn captions are buttons that do what they say,
/// and report at its foot. With an argument it shows nothing, and exits with that code.
int ToyProgram(int argc, char** argv);

} // namespace Testing
