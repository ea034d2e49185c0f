#include "plugins/layers/tools/TUITool.h"

#include "platform/windows/Input.h"
#include "platform/windows/MessageCodes.h"
#include "plugins/layers/testing/TestHost.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

/// Plays the user on the map. Positions are the pixels under the cursor's tip, as the events write them.
class DrawingTools : public testing::Test {
protected:
    static constexpr LONG kTip = 14;

    ComPtr<ITool> Input() const { return m_map->current.As<ITool>(); }

    void Move(LONG x, LONG y, LONG keys = 0) const { Ask(Input(), &ITool::OnMouseMove, keys, x + kTip, y + kTip); }
    void Press(LONG x, LONG y) const {
        EXPECT_TRUE(Ask(Input(), &ITool::OnMouseDown, MouseButtonLeft, MK_LBUTTON, x + kTip, y + kTip));
    }
    bool Release() const { return Ask(Input(), &ITool::OnMouseUp, MouseButtonLeft, 0, 0, 0) != VARIANT_FALSE; }
    void Click(LONG x, LONG y) const {
        Move(x, y);
        Press(x, y);
        Release();
    }
    void Escape() const { Ask(Input(), &ITool::OnKeyDown, VK_ESCAPE, 0); }

    static std::string Pixels(const TMapPointRec& point) {
        return std::to_string(std::lround(point.X / TestMap::kPixel)) + ',' +
               std::to_string(std::lround(point.Y / TestMap::kPixel)) + ' ';
    }

    std::string Points(const TUITool& tool) {
        tool.WriteBack();
        std::string text;
        for (const TMapPointRec& point : m_target)
            text += Pixels(point);
        return text;
    }

    const TUITool::FirstPointEvent m_onFirstPoint = [this](const TMapPointRec& first) { m_log += Pixels(first); };
    std::string m_log;
    const ComPtr<TestMap> m_map = MakeObject<TestMap>();
    TJQMap m_wrapper{m_map, MakeObject<TestFactory>(), L"town"};
    /// To the right, then steeply down.
    static inline const std::vector<TMapPointRec> kBend{{200, 200}, {600, 200}, {640, 800}};
    std::vector<TMapPointRec> m_target = kBend;
};

TEST_F(DrawingTools, TakeHoldOfVerticesWithinThreePixels) {
    TUILineTool line(m_wrapper, m_target, m_onFirstPoint);
    Press(302, 97);
    Move(200, 200, MK_LBUTTON);
    EXPECT_TRUE(Release());
    EXPECT_FALSE(Release());
    EXPECT_EQ(Points(line), "100,100 200,200 320,400 ");
    // This one is beside it.
    Click(203, 200);
    EXPECT_EQ(Points(line), "100,100 200,200 203,200 320,400 ");
}

TEST_F(DrawingTools, AddVerticesWhereTheLineIsClicked) {
    for (const auto& [x, y, points] : {
             std::tuple(150, 101, "100,100 150,101 300,100 320,400 "),
             {150, 103, "100,100 300,100 320,400 150,103 "},
             {312, 250, "100,100 300,100 312,250 320,400 "},
             {314, 250, "100,100 300,100 320,400 314,250 "},
         }) {
        m_target = kBend;
        TUILineTool line(m_wrapper, m_target, m_onFirstPoint);
        Click(x, y);
        EXPECT_EQ(Points(line), points);
    }
}

TEST_F(DrawingTools, AddAfterTheCurrentVertex) {
    TUILineTool line(m_wrapper, m_target, m_onFirstPoint);
    Click(100, 100);
    Click(150, 150);
    Click(160, 160);
    EXPECT_EQ(Points(line), "100,100 150,150 160,160 300,100 320,400 ");
}

TEST_F(DrawingTools, PutAPointOnThePolygonsLastSideAtTheEnd) {
    TUIPolyTool polygon(m_wrapper, m_target, m_onFirstPoint);
    Click(100, 100);
    Click(210, 250);
    EXPECT_EQ(Points(polygon), "100,100 300,100 320,400 210,250 ");
}

TEST_F(DrawingTools, DragTheCornerWhereAFileClosesThePolygon) {
    m_target.push_back(m_target.front());
    TUIPolyTool polygon(m_wrapper, m_target, m_onFirstPoint);
    EXPECT_EQ(Points(polygon), "100,100 300,100 320,400 100,100 ");
    Press(100, 100);
    Move(90, 80, MK_LBUTTON);
    EXPECT_EQ(Points(polygon), "90,80 300,100 320,400 ");
}

TEST_F(DrawingTools, DrawFreelyWhileTheButtonIsHeld) {
    m_target.clear();
    TUILineTool line(m_wrapper, m_target, m_onFirstPoint);
    Move(10, 10);
    Press(10, 10);
    for (int x = 11; x <= 21; ++x)
        Move(x, 10, MK_LBUTTON);
    EXPECT_EQ(Points(line), "10,10 15,10 20,10 ");
    // Released outside the window
    for (int x = 22; x <= 40; ++x)
        Move(x, 10);
    EXPECT_EQ(line.PointCount(), 3);
    EXPECT_EQ(m_log, "10,10 ");
}

TEST_F(DrawingTools, RemoveTheCurrentVertex) {
    TUILineTool line(m_wrapper, m_target, m_onFirstPoint);
    Press(100, 100);
    Escape();
    // The vertex that was held is gone.
    Move(50, 50, MK_LBUTTON);
    EXPECT_EQ(m_log, "300,100 ");
    EXPECT_EQ(Points(line), "300,100 320,400 ");
    for (int count : {1, 0, 0}) {
        Escape();
        EXPECT_EQ(line.PointCount(), count);
    }
    Click(5, 5);
    EXPECT_EQ(Points(line), "5,5 ");
}

TEST_F(DrawingTools, DragTheIconOrPutItElsewhere) {
    m_target.resize(1);
    TUIPointTool point(m_wrapper, m_target, m_onFirstPoint);
    // It covers 84 to 116 across, and 68 to 100 down.
    point.SetIcon({.FIcon = MakePicture("x"), .FHotX = 0.5, .FHotY = 1});
    Press(115, 99);
    Move(125, 79, MK_LBUTTON);
    Move(126, 79, MK_LBUTTON);
    Release();
    EXPECT_EQ(m_log, "110,80 111,80 ");
    Press(111, 80);
    Move(500, 500, MK_LBUTTON);
    EXPECT_EQ(m_log, "110,80 111,80 111,80 ");
    EXPECT_EQ(Points(point), "111,80 ");
}

TEST_F(DrawingTools, KeepTheirPointsWhenTheUserTakesAnotherTool) {
    auto line = std::make_unique<TUILineTool>(m_wrapper, m_target, m_onFirstPoint);
    EXPECT_FALSE(line->IsChanged());
    Click(150, 150);
    m_map->SetDefaultTool();
    EXPECT_TRUE(line->IsChanged());
    EXPECT_EQ(Points(*line), "100,100 300,100 320,400 150,150 ");
    line = nullptr;
    EXPECT_FALSE(m_map->current);
}

} // namespace
