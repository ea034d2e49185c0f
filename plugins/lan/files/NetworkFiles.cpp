#include "plugins/lan/files/NetworkFiles.h"

#include "platform/files/FileContent.h"
#include "platform/objects/ComError.h"
#include "platform/system/Errors.h"
#include "plugins/lan/files/RecordBytes.h"
#include "plugins/shared/text/LatinCase.h"

namespace LumoLan {
namespace {

[[noreturn]] void ThrowLastError() {
    throw _com_error(HRESULT_FROM_WIN32(GetLastError()));
}

std::string ReadFileOrThrow(const std::wstring& fileName, std::size_t most = std::string::npos) {
    std::optional<std::string> bytes = Platform::ReadFileContent(fileName, most);
    if (!bytes)
        ThrowLastError();
    return *std::move(bytes);
}

// What the two kinds of file have between header and address table.

void ReadCards(ByteReader& bytes, TLansFileRec& record) {
    record.Cards = ReadList<std::deque<TCardRec>>(bytes, TCard::kSmallest, TCard::Read);
}

void ReadCards(ByteReader& bytes, TCardFileRec& record) {
    record.Card = TCard::Read(bytes);
}

void WriteCards(std::string& bytes, const TLansFileRec& record) {
    WriteList(bytes, record.Cards, TCard::Write);
}

void WriteCards(std::string& bytes, const TCardFileRec& record) {
    TCard::Write(bytes, record.Card);
}

template <class Record>
void ReadFile(const std::wstring& fileName, DWORD code, std::wstring_view cityName, Record& record) {
    record = {};
    // The address table is the greater part.
    const std::string file = ReadFileOrThrow(fileName, TLansFile::ReadHeader(fileName).AddrOffset);
    ByteReader bytes(file);
    Record found;
    found.Header = TFileHeader::Read(bytes);
    if (found.Header.Code != code || !EqualNoLatinCase(found.Header.CityName, cityName))
        throw std::runtime_error("not a network file of this city");

    const std::size_t start = file.size() - bytes.Left();
    if (found.Header.AddrOffset < start || found.Header.AddrOffset > file.size())
        throw std::runtime_error("the network file's address table lies outside it");
    ByteReader cards(std::string_view(file).substr(start, found.Header.AddrOffset - start));
    ReadCards(cards, found);
    record = std::move(found);
}

template <class Record>
void ReadTable(const std::wstring& fileName, Record& record) try {
    const std::string file = ReadFileOrThrow(fileName);
    ByteReader bytes(file);
    bytes.Take(record.Header.AddrOffset);
    record.Addresses = TAddrTable::Read(bytes);
} catch (...) {
    record = {};
    throw;
}

template <class Record>
void WriteFile(const std::wstring& fileName, Record& record) {
    std::string bytes;
    TFileHeader::Write(bytes, record.Header);
    WriteCards(bytes, record);
    record.Header.AddrOffset = static_cast<DWORD>(bytes.size());
    std::memcpy(&bytes[sizeof record.Header.Code], &record.Header.AddrOffset, sizeof record.Header.AddrOffset);
    TAddrTable::Write(bytes, record.Addresses);
    if (!Platform::ReplaceFileContent(fileName, bytes))
        ThrowLastError();
}

} // namespace

TFileHeaderRec TLansFile::ReadHeader(const std::wstring& fileName) {
    constexpr std::size_t kLongestHeader = 1 << 16;
    const std::string start = ReadFileOrThrow(fileName, kLongestHeader);
    ByteReader bytes(start);
    return TFileHeader::Read(bytes);
}

void TLansFile::Read(const std::wstring& fileName, std::wstring_view cityName, TLansFileRec& record) {
    ReadFile(fileName, kCode, cityName, record);
}

void TLansFile::ReadAddresses(const std::wstring& fileName, TLansFileRec& record) {
    ReadTable(fileName, record);
}

void TLansFile::Write(const std::wstring& fileName, TLansFileRec& record) {
    WriteFile(fileName, record);
}

void TCardFile::Read(const std::wstring& fileName, std::wstring_view cityName, TCardFileRec& record) {
    ReadFile(fileName, kCode, cityName, record);
}

void TCardFile::ReadAddresses(const std::wstring& fileName, TCardFileRec& record) {
    ReadTable(fileName, record);
}

void TCardFile::Write(const std::wstring& fileName, TCardFileRec& record) {
    WriteFile(fileName, record);
}

} // namespace LumoLan
