#pragma once

#include <iosfwd>
#include <string_view>

namespace DiffLib {

/// Writes the two areas of a diff that turns the source into the target. Blocks are found wherever they have moved;
/// in a source above 16 MB, the larger it is, the more of the short ones are missed. It allocates at most 8 MB.
/// Neither may have 4 GiB.
void FindDifferences(std::string_view source, std::string_view target, std::ostream& commands, std::ostream& inserted);

} // namespace DiffLib
