#pragma once

#include "api/idl/Callouts.h"
#include "plugins/layers/api/JQLayers.h"
#include "plugins/layers/api/JQShapeStyles.h"
#include "plugins/layers/document/TUIObject.h"

namespace LumoLayer {

/// An object with a place.
class TUIMapObject : public TUIObject, public TPlaceValues {
public:
    using TUIObject::TUIObject;

    /// The first point.
    void SetPositionFromMap(const TMapPointRec& point);
    /// Hides an object that lies outside the map, and shows any other that isn't hidden. Whether it is outside.
    bool CheckInsideMap();
    /// Moves the map there, when the object is visible.
    void Locate();
    /// Opens its callout.
    virtual void ShowInfoCard() {}

    TMapRectRec GetExtent() const override;
    void LoadFromKML(TKMLDocument* document, TKMLParser& parser, bool readOnly, TKMLGeometry* geometry,
                     TKMLFeature& feature) override;
    void SaveToKML(TKMLContainer& container, TKMLParser& parser) override;
    void ResetPresentation() override;
    void UpdatePresentation() override;

    SharedText FCountry;
    /// The hexadecimal number of the building's record.
    SharedText FBuildingIndex;
    /// The address stands for this one. Null while it isn't on the map.
    ComPtr<VeskCore::IFeature> FBuilding;
    /// The next presentation has to look for the address.
    bool FNeedsLookup = false;
    /// The address has led to a building, at whose place the object stays when the city no longer has the address.
    bool FHadBuilding = false;
    bool FOutsideMap = false;

protected:
    std::vector<TMapPointRec> MapPoints() const;
    /// Finds out where it is now, and whether that is to be seen. Gives its points on the map.
    std::vector<TMapPointRec> FindPlace();

private:
    void CheckInsideMap(const std::vector<TMapPointRec>& points);
    ComPtr<VeskCore::IFeature> BuildingOfAddress() const;
    void FindBuilding();
    void TakeFirstPoint();
    void LoadAddress(const TKMLAddress& address);
    void TakeTrustedBuilding();
};

/// An object that is drawn as a shape of its folder's layer.
class TUILayerObject : public TUIMapObject, public TLabelLook {
public:
    using TUIMapObject::TUIMapObject;
    ~TUILayerObject() override;

    void ShowInfoCard() override;
    /// Puts its shape, if it has one, on its folder's layer.
    void JoinLayer();
    /// The tab to open once the callout that is being made is whole.
    void SetCardTab(const ComPtr<VeskCore::ICalloutTab>& tab);

    TMapRectRec GetExtent() const override;
    void SetVisible(bool visible) override;
    void HideOnMap() override;
    void ShowOnMap() override;
    void ResetPresentation() override;
    void UpdatePresentation() override;

    /// Null for one that marks a building instead, or isn't on the map.
    TJQShape* Shape() const { return FShape.get(); }

    /// False for a point that marks a building. One whose building the city lacks stays where it was.
    bool IsDrawnAsShape() const { return !FByAddress || !FBuilding; }

protected:
    /// With its symbol. Also gives the shape its kind.
    virtual std::shared_ptr<TJQShapeStyle> BuildShapeStyle(TJQShape& shape) = 0;
    /// The folder whose objects it shares symbols with.
    TUIFolder& SharedLooks() const;
    void OnShapeInfoQuery();

    std::unique_ptr<TJQShape> FShape;

private:
    TJQShape& ShapeInLayer();
    void RemoveShape();
    /// What the program's callouts and selections call it; null when it isn't on the map.
    ComPtr<VeskCore::IFeature> Feature() const;

    bool FCardOpening = false;
    ComPtr<VeskCore::ICalloutTab> FCardTab;
};

class TUIPoint : public TUILayerObject, public TIconLook {
public:
    explicit TUIPoint(TUIDocument& document) : TUILayerObject(TUIKind::Point, document) {}
    ~TUIPoint() override;

    /// Takes the folder's icon when that has the same name.
    void SetIcon(const TIconLook& icon);
    /// Takes name, text and place from a line of the older file of notes. A line that can't be read changes nothing.
    void ParseMapNote(std::wstring_view line);

    bool TakeWebPictures(const FindWebPicture& find) override;
    TMapRectRec GetExtent() const override;
    void SaveToKML(TKMLContainer& container, TKMLParser& parser) override;
    bool InheritsStyle() const override;
    bool LooksLike(const TUIObject& other) const override;
    std::size_t LookHash() const override;
    void ResetPresentation() override;
    void UpdatePresentation() override;

protected:
    void InheritLook(const TFolderLook& look) override;
    void LoadLook(const TKMLStyle& style, TKMLParser& parser) override;
    void SaveLook(TKMLStyle& style, TKMLParser& parser) const override;
    std::shared_ptr<TJQShapeStyle> BuildShapeStyle(TJQShape& shape) override;
    void OnBlockCheck(VeskCore::IFeature* feature, bool& applies);
    void OnBlockVisibleQuery();

    /// Marks the building.
    ComPtr<TJQMapInfoLayerBlockEx> FInfoBlock;

private:
    void MakeInfoBlock();
};

class TUILine : public TUILayerObject, public TLineLook {
public:
    explicit TUILine(TUIDocument& document) : TUILayerObject(TUIKind::Line, document) {}

    bool InheritsStyle() const override;
    bool LooksLike(const TUIObject& other) const override;
    std::size_t LookHash() const override;

protected:
    void InheritLook(const TFolderLook& look) override;
    void LoadLook(const TKMLStyle& style, TKMLParser& parser) override;
    void SaveLook(TKMLStyle& style, TKMLParser& parser) const override;
    std::shared_ptr<TJQShapeStyle> BuildShapeStyle(TJQShape& shape) override;
};

class TUIPolygon : public TUILayerObject, public TLineLook, public TFillLook {
public:
    explicit TUIPolygon(TUIDocument& document) : TUILayerObject(TUIKind::Polygon, document) {}

    bool InheritsStyle() const override;
    bool LooksLike(const TUIObject& other) const override;
    std::size_t LookHash() const override;

protected:
    void InheritLook(const TFolderLook& look) override;
    void LoadLook(const TKMLStyle& style, TKMLParser& parser) override;
    void SaveLook(TKMLStyle& style, TKMLParser& parser) const override;
    std::shared_ptr<TJQShapeStyle> BuildShapeStyle(TJQShape& shape) override;
};

} // namespace LumoLayer
