#pragma once

#include "plugins/layers/kml/TKMLFeature.h"

namespace LumoLayer {

class TKMLFolder;

class TKMLContainer : public TKMLFeature {
public:
    TKMLFolder& AddFolder();
    TKMLPlaceMark& AddPlacemark() { return Add<TKMLPlaceMark>(features); }
    /// Where a group's content comes from.
    TKMLNetworkLink& GetRefresh() { return Obtain(refresh); }

    std::wstring layerTag;
    std::wstring showType;
    std::wstring hideIncl;
    std::vector<std::unique_ptr<TKMLFeature>> features;
    std::unique_ptr<TKMLNetworkLink> refresh;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLFolder : public TKMLElement<L"Folder", TKMLContainer> {};

inline TKMLFolder& TKMLContainer::AddFolder() {
    return Add<TKMLFolder>(features);
}

class TKMLSchemaField : public TKMLElement<L"SimpleField"> {
public:
    std::wstring type;
    std::wstring name;
    std::wstring displayName;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLSchema : public TKMLElement<L"Schema"> {
public:
    std::wstring name;
    std::vector<std::unique_ptr<TKMLSchemaField>> fields;

protected:
    void Map(TKMLMapping& xml) override;
};

/// Its styles are those that the features in it refer to.
class TKMLDocument : public TKMLElement<L"Document", TKMLContainer> {
public:
    /// The city that the layers belong to.
    std::wstring mapName;
    std::wstring issueDate;
    std::wstring newVer;
    /// Ours: "2" in a file that we have saved for all programs (see TKMLForm).
    std::wstring form;
    std::vector<std::unique_ptr<TKMLSchema>> schemas;

protected:
    void Map(TKMLMapping& xml) override;
    void MapStylesAndRegion(TKMLMapping& xml) override;
};

class TKMLRoot : public TKMLElement<L"kml"> {
public:
    TKMLDocument& AddDocument() { return Add<TKMLDocument>(objects); }
    /// Null when there is none.
    TKMLDocument* FirstDocument() const;

    std::vector<std::unique_ptr<TKMLObject>> objects;

protected:
    void Map(TKMLMapping& xml) override;
};

} // namespace LumoLayer
