#pragma once

#include <string>
#include <vector>

class City;

/// A row of "route_tr_type".
struct CarTransportType {
    /// What criteria and options know it by.
    std::wstring code;
    std::wstring caption;
};

/// In the order of the car router's indexes; none in a city without a road network.
std::vector<CarTransportType> GetCarTransportTypes(City& city);

/// The index of the type with that code, or -1.
int FindCarTransportType(City& city, const std::wstring& code);

/// How a transport type of RouteStopList reads within a sentence: "на городском транспорте". Empty when unknown.
std::wstring GetTransportTypeWords(City& city, const std::wstring& type);
