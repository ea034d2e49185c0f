#pragma once

#include "update/http/CurlHttpRequester.h"

// The two ways in which a CurlHttpRequester's request can run.

namespace UpdateServerLib::Curl {

/// Milliseconds between two looks at the stop predicate.
constexpr int kStopPollPeriod = 10;

enum class Ending { Complete, Interrupted, TimedOut, Broken };

struct TransferResult {
    Ending ending = Ending::Broken;
    int status = 0; ///< 0 when none came.
};

TransferResult TransferByLibrary(const CurlHttpRequester::Request& request);
/// The library cannot log in by NTLM without being given the password.
TransferResult TransferByOwnEngine(const CurlHttpRequester::Request& request);

} // namespace UpdateServerLib::Curl
