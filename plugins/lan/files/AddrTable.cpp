#include "plugins/lan/files/LatinCase.h"
#include "plugins/lan/files/RecordBytes.h"

namespace LumoLan {
namespace {

/// Sets the references to owners, and gives the houses in the order of the file.
std::vector<TNumberRec*> ConnectRecords(TAddrTableRec& table) {
    std::vector<TNumberRec*> numbers;
    for (TCityRec& city : table.Cities) {
        for (TStreetRec& street : city.Streets) {
            street.Owner = &city;
            for (TNumberRec& number : street.Numbers) {
                number.Owner = &street;
                numbers.push_back(&number);
            }
        }
    }
    return numbers;
}

template <class Record>
Record& Append(std::list<Record>& records, std::wstring_view name) {
    return records.emplace_back(Record{.Name = std::wstring(name)});
}

} // namespace

TAddrTableRec TAddrTable::Read(ByteReader& bytes) {
    constexpr std::size_t kSmallestCity = 8;
    TAddrTableRec table;
    table.Cities = ReadList<std::list<TCityRec>>(bytes, kSmallestCity, TCity::Read);
    const std::vector<TNumberRec*> numbers = ConnectRecords(table);
    table.Addresses.resize(numbers.size());
    for (TNumberRec* number : numbers) {
        if (number->Idx >= numbers.size() || table.Addresses[number->Idx])
            throw std::runtime_error("the network file's addresses are numbered wrongly");
        table.Addresses[number->Idx] = number;
    }
    return table;
}

void TAddrTable::Write(std::string& bytes, const TAddrTableRec& table) {
    WriteList(bytes, table.Cities, TCity::Write);
}

DWORD TAddrTable::Add(TAddrTableRec& table, std::wstring_view city, std::wstring_view street, std::wstring_view number,
                      DWORD addrId, DWORD feaId) {
    TCityRec* foundCity = nullptr;
    TStreetRec* foundStreet = nullptr;
    for (TCityRec& knownCity : table.Cities) {
        if (!EqualNoLatinCase(knownCity.Name, city))
            continue;
        foundCity = &knownCity;
        for (TStreetRec& knownStreet : knownCity.Streets) {
            if (!EqualNoLatinCase(knownStreet.Name, street))
                continue;
            foundStreet = &knownStreet;
            for (const TNumberRec& known : knownStreet.Numbers)
                if (EqualNoLatinCase(known.Name, number))
                    return known.Idx;
        }
    }

    if (!foundCity)
        foundCity = &Append(table.Cities, city);
    if (!foundStreet) {
        foundStreet = &Append(foundCity->Streets, street);
        foundStreet->Owner = foundCity;
    }
    TNumberRec& added = Append(foundStreet->Numbers, number);
    added.AddrId = addrId;
    added.FeaId = feaId;
    added.Idx = static_cast<DWORD>(table.Addresses.size());
    added.Owner = foundStreet;
    table.Addresses.push_back(&added);
    return added.Idx;
}

} // namespace LumoLan
