#include "plugins/lan/files/RecordBytes.h"
#include "plugins/shared/text/LatinCase.h"

namespace LumoLan {
namespace {

/// What streets of one name, in cities of one name, have in common.
std::wstring StreetKey(std::wstring_view city, std::wstring_view street) {
    std::wstring key = std::wstring(city) + L'\0' + std::wstring(street);
    std::ranges::transform(key, key.begin(), ToLowerLatin);
    return key;
}

/// Sets the references to owners, and gives the houses in the order of the file.
std::vector<TNumberRec*> ConnectRecords(TAddrTableRec& table) {
    std::vector<TNumberRec*> numbers;
    for (TCityRec& city : table.Cities) {
        for (TStreetRec& street : city.Streets) {
            street.Owner = &city;
            table.Streets.emplace(StreetKey(city.Name, street.Name), &street);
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

TStreetRec& AddStreet(TAddrTableRec& table, std::wstring_view city, std::wstring_view street, const std::wstring& key) {
    TCityRec* foundCity = nullptr;
    for (TCityRec& known : table.Cities)
        if (EqualNoLatinCase(known.Name, city))
            foundCity = &known;
    if (!foundCity)
        foundCity = &Append(table.Cities, city);

    TStreetRec& added = Append(foundCity->Streets, street);
    added.Owner = foundCity;
    table.Streets.emplace(key, &added);
    return added;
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
    const std::wstring key = StreetKey(city, street);
    TStreetRec* foundStreet = nullptr;
    for (auto [known, end] = table.Streets.equal_range(key); known != end; ++known) {
        foundStreet = known->second;
        for (const TNumberRec& house : foundStreet->Numbers)
            if (EqualNoLatinCase(house.Name, number))
                return house.Idx;
    }
    if (!foundStreet)
        foundStreet = &AddStreet(table, city, street, key);

    TNumberRec& added = Append(foundStreet->Numbers, number);
    added.AddrId = addrId;
    added.FeaId = feaId;
    added.Idx = static_cast<DWORD>(table.Addresses.size());
    added.Owner = foundStreet;
    table.Addresses.push_back(&added);
    return added.Idx;
}

} // namespace LumoLan
