#pragma once

#include <string>
#include <string_view>

// A placement code, such as "1000directories:0300", orders a command, control or layer among its neighbours.
// A view without data, as of a null BSTR, stands for no code, which sorts before every code.

namespace VeskUtil {

/// For the items of one group that stand in the order of their numbers: 12 gives "0:0000000012".
std::wstring NumberedPlacementCode(unsigned number);

/// What stands before the first colon; empty for a code without one. An XML description stands for its code. Throws as
/// ControlPlacement::FromXml does.
std::wstring PlacementCodeGroup(std::wstring_view code);

/// Compares the parts between the colons, each by its characters and then by its length. Codes without a group are
/// equal to each other, whatever their text, and come first.
bool PlacementCodeLess(std::wstring_view a, std::wstring_view b);

/// The same, but an XML description stands for its code. Throws as ControlPlacement::FromXml does.
bool ComparePlacementCodes(std::wstring_view a, std::wstring_view b);

} // namespace VeskUtil
