#include "api/util/ApiCall.h"
#include "api/util/values/Contexts.h"
#include "api/util/values/CriteriaSet.h"
#include "api/util/values/Geometry.h"
#include "api/util/values/PointLists.h"
#include "platform/objects/SafeArray.h"
#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

using namespace VeskCore;
using namespace VeskUtil;
using jqMap::tagGeoPoint;

namespace {

constexpr LONG kLargest = std::numeric_limits<LONG>::max();

/// A plug-in's own point.
class ForeignPoint final : public Object<IMapPoint> {
public:
    explicit ForeignPoint(HRESULT result = S_OK) : m_result(result) {}

    HRESULT get_X(double* x) override { return *x = 2.7, m_result; }
    HRESULT get_Y(double* y) override { return *y = -2.7, m_result; }
    HRESULT put_X(double) override { return E_NOTIMPL; }
    HRESULT put_Y(double) override { return E_NOTIMPL; }
    HRESULT Set(double, double) override { return E_NOTIMPL; }

private:
    HRESULT m_result;
};

TEST(Geometry, ARectangleIsItsTwoPoints) {
    const auto rect = MakeMapRect(0, 0, 1, 1);
    Tell(rect, &IMapRect::Set, 10, 20, 0, 5);
    Tell(Ask(rect, &IMapRect::get_Min), &IMapPoint::put_X, 12.5);
    EXPECT_EQ(Ask(rect, &IMapRect::get_Width), -12.5);
    EXPECT_EQ(ReadMapRect(rect).GetMin(), (tagGeoPoint{0, 5}));
    EXPECT_EQ(ReadMapRect(rect).GetMax(), (tagGeoPoint{12, 20}));
    EXPECT_EQ(ReadDevRect(MakeDevRect(10, 20, 0, 5)), (RECT{10, 20, 0, 5}));
}

TEST(Geometry, ReadOnlyValuesRefuseEveryChange) {
    const auto rect = MakeDevRectRO(1, 2, 3, 4);
    EXPECT_EQ(rect->Set(0, 0, 0, 0), E_NOTIMPL);
    EXPECT_EQ(rect->put_MaxY(0), E_NOTIMPL);
    EXPECT_EQ(Ask(rect, &IDevRect::get_Min)->put_X(0), E_NOTIMPL);
    EXPECT_EQ(ReadDevRect(rect), (RECT{1, 2, 3, 4}));
    EXPECT_EQ(MakeMapRectRO(1, 2, 3, 4)->put_MinX(0), E_NOTIMPL);
    EXPECT_EQ(MakeDevSizeRO(1, 2)->put_Width(0), E_NOTIMPL);

    const auto size = MakeDevSize(1, 2);
    EXPECT_EQ(size->put_Height(-3), S_OK);
    EXPECT_EQ(ReadDevSize(size), (SIZE{1, -3}));
}

TEST(Geometry, ReadersTruncateAndClamp) {
    EXPECT_EQ(ReadMapPoint(MakeObject<ForeignPoint>()), (tagGeoPoint{2, -2}));
    EXPECT_EQ(ReadMapPoint(MakeMapPoint(1e20, std::nan(""))), (tagGeoPoint{kLargest, 0}));
    EXPECT_EQ(Ask(MakeDevRect(-5, 0, kLargest, 0), &IDevRect::get_Width), kLargest);
    EXPECT_THROW(ReadMapPoint(MakeObject<ForeignPoint>(E_ABORT)), _com_error);
    EXPECT_EQ(Testing::ErrorOf([] { ReadDevRect(nullptr); }), "null pointer");
}

Variant ArrayOf(VARTYPE type, const std::vector<Variant>& values, ULONG columns = 0) {
    const ULONG count = values.size();
    const SAFEARRAYBOUND bounds[] = {{columns ? count / columns : count, 1}, {columns, 0}};
    Variant array;
    array.vt = VT_ARRAY | type;
    array.parray = SafeArrayCreate(type, columns ? 2 : 1, bounds);
    for (ULONG index = 0; index < count; ++index)
        Platform::PutElement(*array.parray, index, values[index]);
    return array;
}

TEST(PointLists, PointsComeInFewForms) {
    const auto foreign = MakeObject<ForeignPoint>();
    const Variant point(foreign.Get()), notAPoint(MakeDevPoint(1, 2).Get());
    const struct {
        Variant list;
        HRESULT result;
        std::vector<tagGeoPoint> points;
    } cases[] = {
        {{}, S_FALSE},
        {VARIANT{.vt = VT_ERROR, .scode = DISP_E_PARAMNOTFOUND}, S_FALSE},
        {ArrayOf(VT_R8, {}), S_FALSE},
        {point, S_OK, {{2, -2}}},
        {ArrayOf(VT_R8, {2.7, -2.7, -0.5, 1e20}), S_OK, {{3, -3}, {0, kLargest}}},
        {ArrayOf(VT_I4, {1, 2, 3, 4, 5, 6}, 2), S_OK, {{1, 2}, {3, 4}, {5, 6}}},
        {ArrayOf(VT_UNKNOWN, {point, notAPoint}), E_INVALIDARG, {{2, -2}}},
        {notAPoint, E_INVALIDARG},
        {5, E_INVALIDARG},
        {VARIANT{.vt = VT_ARRAY | VT_I4, .parray = nullptr}, E_INVALIDARG},
        {ArrayOf(VT_R8, {1.0, 2.0, 3.0}), E_INVALIDARG},
        {ArrayOf(VT_I4, {1, 2, 3, 4, 5, 6}, 3), E_INVALIDARG},
        {ArrayOf(VT_VARIANT, {1, 2}), E_INVALIDARG},
        {ArrayOf(VT_UNKNOWN, {point, point}, 2), E_INVALIDARG},
    };
    for (const auto& expected : cases) {
        std::vector<tagGeoPoint> points;
        EXPECT_EQ(FillPointContainer(points, expected.list), expected.result) << &expected - cases;
        EXPECT_EQ(points, expected.points) << &expected - cases;
    }
}

TEST(PointLists, PartSizesAreAppended) {
    std::vector<std::int32_t> sizes;
    EXPECT_EQ(FillPartContainer(sizes, ArrayOf(VT_I2, {SHORT{3}, SHORT{-4}})), S_OK);
    EXPECT_EQ(FillPartContainer(sizes, ArrayOf(VT_I4, {70000})), S_OK);
    EXPECT_EQ(FillPartContainer(sizes, Variant()), S_FALSE);
    EXPECT_EQ(FillPartContainer(sizes, ArrayOf(VT_I4, {1, 2}, 2)), E_INVALIDARG);
    EXPECT_EQ(FillPartContainer(sizes, ArrayOf(VT_R8, {1.0})), E_INVALIDARG);
    EXPECT_EQ(FillPartContainer(sizes, Variant(3)), E_INVALIDARG);
    EXPECT_EQ(sizes, (std::vector{3, -4, 70000}));
}

ComPtr<ICriteriaSet> Numbered(std::initializer_list<const wchar_t*> names) {
    const auto criteria = CreateCriteriaSet();
    for (LONG number = 0; const wchar_t* name : names)
        Tell(criteria, &ICriteriaSet::put_Criterion, name, ++number);
    return criteria;
}

TEST(CriteriaSet, KeepsOneValueForEachNameInOrder) {
    const auto criteria = CloneCriteriaSet(Numbered({L"b", L"a", L"b"}), true);
    EXPECT_EQ(Ask(criteria, &ICriteriaSet::get_Count), 2);
    EXPECT_EQ(Ask(criteria, &ICriteriaSet::get_CriterionName, 0), L"a");
    EXPECT_EQ(Ask(criteria, &ICriteriaSet::get_CriterionValue, 1).lVal, 3);

    Variant value;
    EXPECT_EQ(criteria->get_Criterion(Bstr(L"A").Get(), value.Receive()), S_FALSE);
    EXPECT_EQ(criteria->get_CriterionValue(2, value.Receive()), E_INVALIDARG);
    EXPECT_EQ(criteria->put_Criterion(Bstr(L"a").Get(), value), E_FAIL);
    EXPECT_EQ(criteria->put_Criterion(Bstr(L"").Get(), value), E_INVALIDARG);
}

TEST(CriteriaSet, TheHelperClosesWholeGroups) {
    using Helper = IDirectoryCriteriaHelper;
    const auto helper = CreateDirectoryCriteriaHelper(Numbered({L"org:name", L"org:rubric", L"org:extra:x", L"text"}));
    EXPECT_EQ(Ask(helper, &Helper::get_Criterion, L"org:name").lVal, 1);
    EXPECT_EQ(Ask(helper, &Helper::get_Criterion, L"tex").vt, VT_EMPTY);
    EXPECT_TRUE(Ask(helper, &Helper::get_Exists, L"text"));
    EXPECT_FALSE(Ask(helper, &Helper::get_UsedAll));

    Ask(helper, &Helper::get_Criterion, L"text");
    EXPECT_TRUE(Ask(helper, &Helper::get_UsedAll));
}

TEST(Contexts, OnlyANewValueCanBeLocked) {
    const auto menuContext = CreateContextMenuMapViewContext(MakeDevPoint(1, 2), nullptr, nullptr);
    const auto bag = menuContext.As<IContextBase2>();
    const Bstr locked(L"key"), open(L"Key");
    EXPECT_EQ(bag->get_CustomInfo(locked.Get(), Variant().Receive()), S_FALSE);
    EXPECT_EQ(bag->LockCustomInfo(locked.Get(), Variant(1)), S_OK);
    EXPECT_EQ(bag->put_CustomInfo(locked.Get(), Variant(2)), E_FAIL);
    EXPECT_EQ(bag->put_CustomInfo(open.Get(), Variant(3)), S_OK);
    EXPECT_EQ(bag->LockCustomInfo(open.Get(), Variant(4)), E_FAIL);
    EXPECT_EQ(bag->put_CustomInfo(open.Get(), Variant(L"five")), S_OK);
    EXPECT_EQ(bag->put_CustomInfo(nullptr, Variant(6)), E_INVALIDARG);
    EXPECT_EQ(Ask(bag, &IContextBase::get_CustomInfo, locked).lVal, 1);
    EXPECT_EQ(Ask(bag, &IContextBase::get_CustomInfo, open).AsText(), L"five");

    EXPECT_EQ(ReadDevPoint(Ask(menuContext, &IPopupMenuMapViewContext::get_ScreenPos)), (POINT{1, 2}));
    EXPECT_EQ(menuContext->get_MapPos(ComPtr<IMapPoint>().Receive()), S_FALSE);
    EXPECT_EQ(menuContext.As<IUnknown>(), bag.As<IUnknown>());
}

TEST(Contexts, DoneCannotBeTakenBack) {
    const auto feedback = CreateStatusFeedback();
    EXPECT_EQ(feedback->put_Done(VARIANT_FALSE), S_OK);
    EXPECT_EQ(feedback->put_Done(1), S_OK);
    EXPECT_EQ(feedback->put_Done(VARIANT_FALSE), S_FALSE);
    EXPECT_EQ(Ask(feedback, &IStatusFeedback::get_Done), VARIANT_TRUE);
}

} // namespace
