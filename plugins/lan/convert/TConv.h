#pragma once

#include "plugins/lan/convert/TLan.h"

// Makes network files of the XML documents that authors of networks write (XML.md).

namespace LumoLan::TConv {

/// A document of all networks becomes a "*.jqlf" of the same name in that folder, and one of a single network a
/// "*.jqcf" beside it. False for a document that is neither or has no usable network. Throws std::exception when its
/// issue date is wrong or the file can't be written.
bool Convert(const std::wstring& fileName, const std::wstring& folder);

/// Fills an empty card. Its addresses are added to the table. A logo that can't be decoded is left out.
void SaveLan(const TLan& lan, TCardRec& card, TAddrTableRec& table);

} // namespace LumoLan::TConv
