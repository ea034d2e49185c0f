#include "plugins/layers/tree/TLayerActions.h"

#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

/// A page with only the tree and its commands.
class LayerActions : public testing::Test {
protected:
    struct Page {
        explicit Page(TLayerSession& session)
            : window(
                  [this](HWND handle, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
                      if (message == WM_COMMAND)
                          actions.Run(LOWORD(wParam));
                      return DefWindowProcW(handle, message, wParam, lParam);
                  },
                  {.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 300, 300}}),
              tree(session, window.Handle(), {[this] { actions.UpdateActions(); }, [] {}, [](POINT) {}}),
              actions(session, tree, window.Handle()) {
            MoveWindow(tree.Handle(), 0, 0, 300, 300, TRUE);
        }

        CallbackWindow window;
        TLayerTree tree;
        TLayerActions actions;
    };

    void SetUp() override {
        session.Document = city.document;
        session.ClearMapHighlights = session.UpdateTimePanel = [] {};
        thread.Run([&] { page.emplace(session); });
    }
    void TearDown() override {
        thread.Run([&] { page.reset(); });
    }

    template <class Kind>
    Kind& Make(TUIFolder& folder, const wchar_t* name, bool readOnly = false) {
        Kind& made = folder.Make<Kind>();
        made.FName = name;
        made.FReadOnly = readOnly;
        return made;
    }

    void ShowTree() {
        thread.Run([&] {
            for (int index = 0; index < city.document->ChildCount(); ++index)
                page->tree.AddObjectNode(city.document->Child(index), nullptr);
        });
    }

    void Click(const TUIObject& object, int key) {
        RECT rect{};
        thread.Run([&] { TreeView_GetItemRect(page->tree.Handle(), object.FNode, &rect, TRUE); });
        drive.PressKey(key);
        drive.Click({rect.left + 5, rect.top + 5});
        drive.ReleaseKey(key);
    }

    std::wstring Rows() {
        std::wstring rows;
        thread.Run([&] {
            const HWND tree = page->tree.Handle();
            for (HTREEITEM item = TreeView_GetNextItem(tree, nullptr, TVGN_ROOT); item;
                 item = TreeView_GetNextItem(tree, item, TVGN_NEXTVISIBLE))
                rows += TreeView_GetItem(tree, item).text + L' ';
        });
        return rows;
    }

    TestDrive drive;
    WindowThread thread;
    TestCity city;
    TLayerSession session{.View = city.view, .Map = city.map};
    std::optional<Page> page;
};

TEST_F(LayerActions, DeletingSeveralLeavesTheReadOnlyOnes) {
    Make<TUIPoint>(*city.document, L"вокзал");
    const auto& first = Make<TUIFolder>(*city.document, L"Заметки");
    Make<TUIPoint>(*city.document, L"афиша", true);
    const auto& last = Make<TUILine>(*city.document, L"лыжня");
    ShowTree();
    Click(first, VK_SHIFT);
    Click(last, VK_SHIFT);
    drive.TapKey(VK_DELETE);
    EXPECT_EQ(Rows(), L"вокзал Заметки афиша лыжня ");
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(Rows(), L"вокзал афиша ");
    EXPECT_EQ(city.document->ChildCount(), 2);

    drive.TapKey(VK_DELETE);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(Rows(), L"афиша ") << "the object above was selected";
}

TEST_F(LayerActions, WhatAReloadWouldUndoIsNotOffered) {
    auto& group = Make<TUIGroup>(*city.document, L"Пробки");
    group.FSource = L"/traffic.kml";
    auto& mark = Make<TUIPoint>(Make<TUIFolder>(group, L"Мосты"), L"затор");
    ShowTree();
    Click(group, VK_SHIFT);
    const auto canDelete = [&](TUIObject& object) {
        thread.Run([&] { page->tree.Select(&object); });
        drive.TapKey(VK_DELETE);
        const HWND question = GetForegroundWindow();
        SendMessageW(GetDlgItem(question, IDNO), BM_CLICK, 0, 0);
        drive.Settle();
        return question != page->window.Handle();
    };
    EXPECT_TRUE(canDelete(mark));
    group.FOnceOnly = false;
    EXPECT_TRUE(canDelete(group));
    EXPECT_FALSE(canDelete(mark));
    thread.Run([&] { page->actions.EditObject(mark); });
    EXPECT_FALSE(city.document->FEditing);
}

TEST_F(LayerActions, ToShowAMarkReadsNoGroupAnew) {
    auto& group = Make<TUIGroup>(*city.document, L"Пробки");
    group.FSource = city.File("empty.kml", "<kml><Folder/></kml>");
    auto& mark = Make<TUIPoint>(group, L"затор");
    mark.FPoints = {{1, 2}};
    ShowTree();
    thread.Run([&] {
        city.document->UpdateAll();
        city.document->FReloads.StartGroupTimers();
        page->tree.Select(&mark);
        page->actions.Run(TLayerActions::actShowObject);
    });
    drive.Advance(1000);
    EXPECT_EQ(city.reloaded, L"");
}

TEST_F(LayerActions, WhatIsSelectedDuringTheQuestionIsNotDeleted) {
    const auto& asked = Make<TUIPoint>(*city.document, L"вокзал");
    auto& other = Make<TUIPoint>(*city.document, L"причал");
    ShowTree();
    Click(asked, VK_SHIFT);
    drive.TapKey(VK_DELETE);
    thread.Run([&] { page->tree.Select(&other); });
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(Rows(), L"причал ");
}

TEST_F(LayerActions, TheTreeFollowsHiddenAndReplacedContents) {
    auto& group = Make<TUIGroup>(*city.document, L"Пробки");
    Make<TUIPoint>(group, L"затор");
    ShowTree();
    thread.Run([&] { page->tree.Expand(group); });
    EXPECT_EQ(Rows(), L"Пробки затор ");

    const auto refresh = [&] {
        thread.Run([&] { page->tree.RefreshNode(group); });
        return Rows();
    };
    group.Clear();
    Make<TUIPoint>(group, L"авария");
    Make<TUIPoint>(group, L"ремонт");
    EXPECT_EQ(refresh(), L"Пробки авария ремонт ");
    group.FHideContents = true;
    EXPECT_EQ(refresh(), L"Пробки ");
    EXPECT_EQ(group.Child(0).FNode, nullptr);
    group.FHideContents = false;
    group.FName = L"Дороги";
    EXPECT_EQ(refresh(), L"Дороги авария ремонт ");
}

TEST_F(LayerActions, TheTreeHoldsWhatLiesInClosedFolders) {
    auto& folder = Make<TUIFolder>(*city.document, L"Парк");
    auto& inner = Make<TUIFolder>(folder, L"Аллея");
    auto& bench = Make<TUIPoint>(inner, L"скамейка");
    auto& secret = Make<TUIFolder>(folder, L"Клад");
    secret.FHideContents = true;
    bench.FHasTimeSpan = Make<TUIPoint>(secret, L"сундук").FHasTimeSpan = true;
    inner.FSpecial = true;
    const auto& unlisted = Make<TUIPoint>(*city.document, L"тень");
    const auto ask = [&](const auto& question) { thread.Run([&] { question(page->tree); }); };
    ask([&](TLayerTree& tree) {
        tree.AddObjectNode(folder, nullptr);
        EXPECT_EQ(TreeView_GetItem(tree.Handle(), folder.FNode).cChildren, 1);
        EXPECT_EQ(SendMessageW(tree.Handle(), TVM_GETCOUNT, 0, 0), 1);
        EXPECT_EQ(tree.CountTimeSpans(), 1);
        EXPECT_EQ(tree.FindNotesFolder(), &inner);
        EXPECT_TRUE(tree.Holds(bench));
        EXPECT_FALSE(tree.Holds(secret.Child(0)));
        EXPECT_FALSE(tree.Holds(unlisted));
        bench.FHasTimeSpan = false;
        tree.Select(&bench);
        EXPECT_EQ(tree.Selected(), std::vector<TUIObject*>{&bench});
    });
    EXPECT_EQ(Rows(), L"Парк Аллея скамейка Клад ");
    ask([&](TLayerTree& tree) {
        tree.DeleteNode(bench);
        inner.RemoveChild(bench);
        EXPECT_EQ(TreeView_GetItem(tree.Handle(), inner.FNode).cChildren, 0);
        EXPECT_EQ(TreeView_GetItem(tree.Handle(), secret.FNode).cChildren, 0);
        auto& bin = Make<TUIPoint>(inner, L"урна");
        auto& lamp = Make<TUIPoint>(inner, L"фонарь");
        tree.AddObjectNode(bin, &inner);
        tree.AddObjectNode(lamp, &inner);
    });
    EXPECT_EQ(Rows(), L"Парк Аллея урна фонарь Клад ");
}

TEST_F(LayerActions, ReadOnlyObjectsAreNotEditedFromALinkEither) {
    auto& poster = Make<TUIPoint>(*city.document, L"афиша", true);
    thread.Run([&] { page->actions.EditObject(poster); });
    EXPECT_TRUE(IsWindowEnabled(page->window.Handle()));
    EXPECT_FALSE(city.document->FEditing);
}

} // namespace
