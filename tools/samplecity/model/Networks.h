#pragma once

#include "tools/samplecity/model/Shapes.h"

#include <string>

namespace SampleCity {

/// An address as people write it: there may be no such house.
struct HouseName {
    Index street = 0;
    std::wstring number;
};

struct NetworkOffice {
    HouseName house;
    std::wstring phone;
    std::wstring fax;
    std::wstring site;
    std::wstring mail;
};

/// A provider of local computer networks.
struct Network {
    std::wstring name;
    std::wstring description;
    std::wstring comments;
    std::wstring contactPerson;
    std::wstring contactPhone;
    /// The name of its organisation in the directory; empty when it has none there.
    std::wstring firm;
    std::vector<NetworkOffice> offices;
    std::vector<HouseName> houses;
};

} // namespace SampleCity
