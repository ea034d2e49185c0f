#pragma once

#include <functional>

/// Runs the work on a new thread, which belongs to the user with that number: for the files that it opens, and for the
/// buses to which it connects.
void AsUser(unsigned user, const std::function<void()>& work);
