#pragma once

#include "api/idl/Database.h"
#include "api/util/Wrappers.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

class City;
class DatabaseCOMObject;
class MapView;
class TableRef;
class VeskCOMTableAddress;
class VeskCOMTableMapBase;
class VeskCOMTableMapBuilding;
class VeskCOMTableOrg;
class VeskCOMTableRub;
class VeskCOMTableWorkTime;
struct PlaceKind;

/// One view's data as the plug-in API shows it: tables of rows, and queries. For the UI thread. Whatever it has handed
/// out answers E_FAIL once it has gone.
class VeskCOMDatabase {
public:
    /// `findMap` gives the view's map window, or throws when there is none.
    VeskCOMDatabase(City& city, std::function<MapView&()> findMap);
    ~VeskCOMDatabase();

    City& GetCity() const { return m_city; }
    /// Throws "view is absent" without a window.
    MapView& GetMapView() const { return m_findMap(); }

    ComPtr<VeskCore::IDatabase> GetCOMObject();

    /// The same object for the same type (RowTypes.h); null for an unknown one.
    ComPtr<VeskCore::ITable> GetTable(std::wstring_view type);
    /// Null for a layer that has no table.
    ComPtr<VeskCore::ITable> GetLayerTable(std::string_view layerTag);
    /// A new query; null for an unknown type.
    ComPtr<VeskCore::IQuery> CreateQuery(std::wstring_view type);

    // Made on first use; their headers lie in tables/. A map table throws when the map lacks its layer.

    VeskCOMTableRub& GetRubTable();
    VeskCOMTableOrg& GetOrgTable();
    VeskCOMTableAddress& GetAddressTable();
    VeskCOMTableWorkTime& GetWorkTimeTable();
    VeskCOMTableMapBuilding& GetMapBuildingTable();
    /// Null for a type that no map objects have.
    VeskCOMTableMapBase* FindMapTable(std::wstring_view type);

    /// Expires with this object. Locking it prolongs nothing.
    std::weak_ptr<VeskCOMDatabase> GetWeakLink() const { return m_self; }

private:
    template <class Table, class Base>
    Base& Make(std::unique_ptr<Base>& table);
    std::unique_ptr<TableRef> MakeTableRef(std::wstring_view type);

    City& m_city;
    const std::function<MapView&()> m_findMap;
    /// Owns only a token, which lives as long as this object.
    std::shared_ptr<VeskCOMDatabase> m_self;
    std::unique_ptr<VeskCOMTableRub> m_rubrics;
    std::unique_ptr<VeskCOMTableOrg> m_orgs;
    std::unique_ptr<VeskCOMTableAddress> m_addresses;
    std::unique_ptr<VeskCOMTableWorkTime> m_workTimes;
    std::map<std::wstring, std::unique_ptr<VeskCOMTableMapBase>, std::less<>> m_mapTables;
    std::map<std::wstring, std::unique_ptr<TableRef>, std::less<>> m_tableRefs;
    WrapperContentBase<VeskCOMDatabase, DatabaseCOMObject> m_apiObject{*this};
};

/// The kind of the places on the map whose rows have that type, if these have just a name and aliases, as
/// RowType::kMapTerritory; null for all others.
const PlaceKind* FindPlainPlaces(std::wstring_view rowType);
