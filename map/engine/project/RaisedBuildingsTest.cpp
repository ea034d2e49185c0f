#include "map/engine/project/RaisedBuildings.h"

#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"

#include <gmock/gmock.h>

namespace jqMap {
namespace {

using testing::ElementsAre;

constexpr int kMetre = 100;

GeoObject Building(tagGeoPoint from, tagGeoPoint to, int height) {
    GeoComplex ground(kPartRing,
                      {PointScale(from, kMetre),
                       {to.x * kMetre, from.y * kMetre},
                       PointScale(to, kMetre),
                       {from.x * kMetre, to.y * kMetre}},
                      kOuterRing);
    ground.SetHeight(height * kMetre);
    return GeoObject(std::move(ground));
}

TEST(RaisedBuildings, TheOneInFrontHidesWhatLiesBehindItsWallsAndRoof) {
    jqcmp::JQDatabaseWriter map;
    map.AddEntry("_PROJECT", R"(<project yAsis="4"/>)");
    JQMapProjectImpl project;
    JQObjectFactory factory;
    project.GetDatabase().OpenFromMemory(map.Finish());
    project.Load(factory);

    // The long one reaches farther south than the tower that stands before its eastern end.
    const GeoObject shed = Building({110, 60}, {130, 70}, 3), longHouse = Building({0, 80}, {200, 160}, 10),
                    tower = Building({180, 165}, {200, 175}, 60);
    const RaisedBuildings buildings({&tower, &shed, &longHouse}, project);
    const auto isHidden = [&](const GeoObject& building, int x, int y) {
        return buildings.IsHidden(building, {x * kMetre, y * kMetre});
    };
    EXPECT_TRUE(isHidden(longHouse, 205, 130));
    EXPECT_FALSE(isHidden(longHouse, 100, 130));
    EXPECT_TRUE(isHidden(shed, 120, 72));
    EXPECT_FALSE(isHidden(shed, 120, 62));
    EXPECT_FALSE(isHidden(tower, 205, 130));

    std::vector<const GeoObject*> found{&tower, &longHouse};
    SortByDepth(found, project);
    EXPECT_THAT(found, ElementsAre(&longHouse, &tower));
}

} // namespace
} // namespace jqMap
