#pragma once

#include "feedback/card/CardModel.h"

#include <iosfwd>

namespace Feedback {

/// The whole card as the user has left it, in one element without an XML declaration. What has changed is marked, and
/// tells what was there before.
std::wostream& WriteOrgXml(std::wostream& out, const Keeper<Organization>& organization);

} // namespace Feedback
