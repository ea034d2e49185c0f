#include "api/map/ShapeCOMObject.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "map/engine/geometry/GeoObject.h"

#include <gmock/gmock.h>

namespace {

using namespace VeskCore;
using jqMap::tagGeoPoint;
using testing::ElementsAre;

class ShapeCOMObjectTest : public testing::Test {
protected:
    void Add(ComponentDimension dimension, std::vector<tagGeoPoint> points) const {
        Tell(shape, &IShapeFill::AddComponent, dimension, Variant());
        for (const auto [x, y] : points)
            Tell(shape, &IShapeFill::AddPoint, x, y);
    }

    const ComPtr<::Private::IShapeFillInternal> shape = CreateShapeObject().As<::Private::IShapeFillInternal>();
};

TEST_F(ShapeCOMObjectTest, KeepsTheComponentsThatHaveEnoughPoints) {
    shape->AddPoint(9, 9);
    Add(ComponentDimensionPoint, {});
    Add(ComponentDimensionLine, {{1, 1}});
    Add(ComponentDimensionPolygon, {{1, 1}, {2, 2}});
    Add(ComponentDimensionText, {{1, 1}});
    Add(ComponentDimensionPolygon, {{0, 0}, {0, 10}, {10, 0}});
    Add(ComponentDimensionPolygon, {{0, 0}, {10, 0}, {0, 10}});

    const jqMap::GeoObject& geometry = shape->GetGeometry();
    ASSERT_EQ(geometry.GetPartCount(), 3);
    EXPECT_EQ(geometry.GetPart(0).GetType(), jqMap::kPartAnnotation);
    EXPECT_EQ(geometry.GetArea(), 100) << "a ring is never a hole";
}

TEST_F(ShapeCOMObjectTest, ARefusedComponentLeavesTheLastOneOpen) {
    shape->SetOID(7);
    Tell(shape, &IShapeFill::AddComponent, ComponentDimensionLine, VeskUtil::MakeMapPoint(1, 1).As<IUnknown>());
    EXPECT_EQ(shape->AddComponent(ComponentDimension(4), Variant()), E_INVALIDARG);
    EXPECT_EQ(shape->AddComponent(ComponentDimensionPoint, Variant(L"text")), E_INVALIDARG);
    shape->AddPoint(2.5, -2.5);
    EXPECT_THAT(shape->GetGeometry().GetPart(0).GetPoints(), ElementsAre(tagGeoPoint{1, 1}, tagGeoPoint{3, -2}));

    shape->Reset();
    EXPECT_TRUE(shape->GetGeometry().IsEmpty());
    EXPECT_EQ(shape->GetGeometry().GetObjectId(), 7u);
}

} // namespace
