#pragma once

#include "search/address/ZoneMatcher.h"

namespace UniSearch::Address {

/// Finds the streets of a typed address.
class StreetFinder {
public:
    StreetFinder(const Structural::Impl::LinkedTable& houses, Dictionary::Stemmer& stemmer)
        : m_city(houses), m_stemmer(stemmer) {}

    /// The address has to outlive the streets.
    std::vector<FoundStreet> Find(const TypedAddress& address) const;
    /// "нововокзальная" is Ново-Вокзальная, and "ново вокзальная" Нововокзальная, if streets have such words.
    void Respell(TypedAddress& address) const;
    /// For an address of a town and a house alone.
    CityNames::Places FindTowns(const TypedAddress& address) const;

private:
    SoughtWord Seek(const PlaceWord& typed) const;
    ZoneMatcher::Zones Seek(const std::vector<Zone>& zones) const;
    Zone Respelled(const Zone& zone) const;
    std::size_t FindCut(const Word& word) const;
    bool IsInStreets(const Word& word) const;

    const CityNames m_city;
    Dictionary::Stemmer& m_stemmer;
};

} // namespace UniSearch::Address
