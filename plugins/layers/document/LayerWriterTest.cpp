#include "plugins/layers/document/LayerWriter.h"

#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowObject.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gmock/gmock.h>

#include <ctime>

using namespace LumoLayer;
using testing::HasSubstr;

namespace {

/// Takes long to describe.
struct SlowPoint : TUIPoint {
    using TUIPoint::TUIPoint;
    void SaveToKML(TKMLContainer& container, TKMLParser& parser) override {
        Sleep(5);
        TUIPoint::SaveToKML(container, parser);
    }
};

/// Tells when it is described.
struct WatchedPoint : SlowPoint {
    using SlowPoint::SlowPoint;
    void SaveToKML(TKMLContainer& container, TKMLParser& parser) override {
        isDescribed = true;
        SlowPoint::SaveToKML(container, parser);
    }
    std::atomic<bool> isDescribed = false;
};

/// Another thread makes its text, and the user changes something each time.
struct BusyTrack : TUILine {
    explicit BusyTrack(TUIDocument& document) : TUILine(document) {
        constexpr int kMany = 100'000;
        FPoints.assign(kMany, {1, 1});
    }
    void SaveToKML(TKMLContainer& container, TKMLParser& parser) override {
        TUILine::SaveToKML(container, parser);
        PostMessageW(user.Handle(), WM_APP, 0, 0);
    }
    CallbackWindow user{[this](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
                            if (message == WM_APP)
                                FDocument.Changed();
                            return DefWindowProcW(window, message, wParam, lParam);
                        },
                        {.parent = HWND_MESSAGE}};
};

class LayerWriters : public testing::TestWithParam<bool> {
protected:
    LayerWriters() {
        thread.Run([this] {
            city = std::make_unique<TestCity>();
            for (int i = 0; i < 100; ++i)
                city->document->Make<SlowPoint>();
            city->document->FUserPartStart = 50;
        });
        thread.Start([this] {
            ApiCall([this] { isSaved = Write(); });
            hasEnded = true;
        });
        drive.Advance(5);
    }
    ~LayerWriters() override {
        thread.Run([this] { city = nullptr; });
    }

    /// As the user wants it, or unnoticed.
    bool Write() const {
        if (GetParam())
            return city->Writer().SaveUserPart(L"own.kml");
        const LayerWriter::Parts parts = city->Writer().DraftParts(false);
        return parts.user.FileContent().Replace(city->Path("own.kml")) &&
               parts.release.FileContent().Replace(city->Path("release.kml"));
    }

    std::string Text(const char* file) const {
        return Platform::ToUtf8(Platform::FromUtf16Bytes(Testing::ReadBytes(city->folder / file)));
    }

    TestDrive drive;
    WindowThread thread;
    std::unique_ptr<TestCity> city;
    bool isSaved = false, hasEnded = false;
};

TEST_P(LayerWriters, SaveWhatIsChangedMeanwhile) {
    int changes = 0;
    for (; !hasEnded; drive.Advance(5))
        thread.Run([&] { // waits for ever if the user has to
            city->document->Child(99).FName = L"№ " + std::to_wstring(++changes) + L'.';
            city->document->Changed();
        });
    EXPECT_TRUE(isSaved);
    EXPECT_GE(changes, 4);
    EXPECT_THAT(Text("own.kml"), HasSubstr("<name>№ " + std::to_string(changes) + ".</name>"));
}

TEST_P(LayerWriters, KeepWhatMovesToTheOtherPart) {
    for (; !hasEnded; drive.Advance(5))
        thread.Run([this] {
            if (TUIObject& first = city->document->Child(0); !city->document->IsInUserPart(first))
                city->document->AddChild(city->document->RemoveChild(first));
        });
    const std::string saved = Text("own.kml") + (GetParam() ? "" : Text("release.kml"));
    std::size_t count = 0;
    for (std::size_t place = 0; (place = saved.find("</Placemark>", place)) != saved.npos; ++place)
        ++count;
    EXPECT_EQ(count, GetParam() ? city->document->ChildCount() - city->document->FUserPartStart : 100);
}

TEST_P(LayerWriters, SaveALongTrackThoughSomethingAlwaysChanges) {
    thread.Run([this] { city->document->Make<BusyTrack>(); });
    drive.Advance(10'000);
    EXPECT_TRUE(isSaved);
}

TEST_P(LayerWriters, SaveAGroupWhoseContentIsReplacedMeanwhile) {
    TUIGroup* group = nullptr;
    WatchedPoint* first = nullptr;
    std::unique_ptr<TUIFolder> content;
    thread.Run([&] {
        group = &city->document->Make<TUIGroup>();
        first = &group->Make<WatchedPoint>();
        for (int i = 0; i < 100; ++i)
            group->Make<SlowPoint>();
        content = std::make_unique<TUIFolder>(*city->document);
        content->Make<TUIPoint>().FName = L"new";
    });
    while (!first->isDescribed)
        drive.Advance(5);
    std::vector<std::unique_ptr<TUIObject>> old;
    thread.Run([&] { old = group->Exchange(*content); });
    drive.Advance(10'000);
    EXPECT_TRUE(isSaved);
    EXPECT_THAT(Text("own.kml"), HasSubstr("<name>new</name>"));
    thread.Run([&] {
        old.clear();
        content = nullptr;
    });
}

TEST_P(LayerWriters, EndWithTheCity) {
    EXPECT_FALSE(hasEnded);
    thread.Run([this] { city->document->Close(); });
    drive.Advance(200);
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(isSaved);
    EXPECT_FALSE(std::filesystem::exists(city->folder / "own.kml"));
}

INSTANTIATE_TEST_SUITE_P(, LayerWriters, testing::Bool());

TEST(LayerWriter, DescribesManyFoldersAsFastAsTheyAreWritten) {
    TestDrive drive;
    TestCity city;
    for (int i = 0; i < 20'000; ++i)
        city.document->Make<TUIFolder>().FName = std::to_wstring(i);
    const std::clock_t start = std::clock();
    const LayerWriter::Parts parts = city.Writer().DraftParts(true);
    const std::clock_t described = std::clock();
    EXPECT_GT(parts.user.FileContent().Size(), 0);
    EXPECT_LT(described - start, 5 * (std::clock() - described));
}

} // namespace
