#include "plugins/layers/frame/LayerStorage.h"

#include "platform/windows/Input.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gmock/gmock.h>

#include <fstream>

using namespace LumoLayer;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class LayerStorages : public testing::Test {
protected:
    /// A page with only the tree.
    struct Page {
        explicit Page(TLayerSession& session)
            : window(
                  [](HWND handle, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
                      if (message == WM_APP)
                          PostMessageW(FindWindowW(nullptr, L"Дополнительные слои"), WM_COMMAND, IDCANCEL, 0);
                      return DefWindowProcW(handle, message, wParam, lParam);
                  },
                  {.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 300, 300}}),
              tree(session, window.Handle(), {[] {}, [] {}, [](POINT) {}}), storage(session, tree) {}

        CallbackWindow window;
        TLayerTree tree;
        LayerStorage storage;
    };

    void SetUp() override {
        session.Document = city.document;
        session.UserFolder = city.Path("");
        session.ReleaseFolder = city.Path("velm/");
        session.ClearMapHighlights = session.UpdateTimePanel = [] {};
    }

    void Open(bool isStopped) {
        session.Loading = true;
        thread.Run([&] { page.emplace(session); });
        if (isStopped)
            PostMessageW(page->window.Handle(), WM_APP, 0, 0); // for the loop that runs while the file is read
        thread.Start([&] { page->storage.LoadAtStart(); });
        if (isStopped)
            drive.TapKey(VK_RETURN);
    }
    void Close() {
        thread.Run([&] {
            page->storage.Save();
            page->tree.Clear();
            city.document->RemoveBothParts();
            page.reset();
        });
    }
    std::vector<std::wstring> Names() const {
        std::vector<std::wstring> names;
        for (int i = 0; i < city.document->ChildCount(); ++i)
            names.push_back(city.document->Child(i).FName);
        return names;
    }

    TestDrive drive;
    WindowThread thread;
    TestCity city;
    TLayerSession session{.View = city.view, .Map = city.map};
    std::optional<Page> page;
};

TEST_F(LayerStorages, WhoStopsTheLoadingWorksOnAndLosesNothing) {
    const std::string path = Platform::ToUtf8(session.UserFolder + city.view.GetBaseFileName() + L".kml");
    const std::string kml = "<kml><Document><mapName>Город</mapName><Folder><name>Старое</name><description>" +
                            std::string(8 << 20, 'x') + "</description></Folder></Document></kml>";
    std::ofstream(path) << kml;

    // On a busy machine the file may be read before the stop comes.
    for (Open(true); !Names().empty(); Open(true))
        Close();
    EXPECT_FALSE(session.Loading);
    thread.Run([&] {
        city.document->Make<TUIFolder>().FName = L"Новое";
        page->storage.Changed();
    });
    drive.Advance(3'000);
    Close();

    Open(false);
    EXPECT_THAT(Names(), UnorderedElementsAre(L"Старое", L"Новое"));
    Close();
    Open(false);
    EXPECT_THAT(Names(), UnorderedElementsAre(L"Старое", L"Новое"));
    Close();
}

} // namespace
