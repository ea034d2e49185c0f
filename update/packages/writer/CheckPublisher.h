#pragma once

#include "core/system/Publisher.h"

namespace UpdateServerLib {

/// Throws, with the reason, when programs that get this publisher's file could never be updated: they would reach no
/// server, take no package, or none that his private key signs. So does a name that the file can't have.
void CheckPublisher(const Publisher& publisher);

} // namespace UpdateServerLib
