#pragma once

#include "plugins/lan/files/Records.h"

// Reading throws std::exception when a file can't be read, is damaged, or belongs to another city; names of cities are
// compared as EqualNoLatinCase does. The record is then empty. Writing throws _com_error, and leaves the old file.

namespace LumoLan {

/// The networks of a city.
namespace TLansFile {
constexpr DWORD kCode = 0x464C514A; // "JQLF"

/// Of any kind of file.
TFileHeaderRec ReadHeader(const std::wstring& fileName);

/// The header and the cards. ReadAddresses adds the address table.
void Read(const std::wstring& fileName, std::wstring_view cityName, TLansFileRec& record);
void ReadAddresses(const std::wstring& fileName, TLansFileRec& record);

/// Also sets the record's AddrOffset.
void Write(const std::wstring& fileName, TLansFileRec& record);
} // namespace TLansFile

/// A single network.
namespace TCardFile {
constexpr DWORD kCode = 0x4643514A; // "JQCF"

void Read(const std::wstring& fileName, std::wstring_view cityName, TCardFileRec& record);
void ReadAddresses(const std::wstring& fileName, TCardFileRec& record);
void Write(const std::wstring& fileName, TCardFileRec& record);
} // namespace TCardFile

} // namespace LumoLan
