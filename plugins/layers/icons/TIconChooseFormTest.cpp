#include "plugins/layers/icons/TIconChooseForm.h"

#include "platform/text/CodePages.h"
#include "platform/windows/Input.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/dialog/FileQuestions.h"
#include "plugins/layers/forms/Resources.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace LumoLayer;
using testing::Ge;
using testing::Le;

namespace {

namespace fs = std::filesystem;

const std::string kFlag = *ResourcePicture(L"defflag1");

/// The dialog with three icons of the user's own after the 46 that are built in, and a user to work it.
class IconChooser : public testing::Test {
protected:
    static constexpr int kFirstOwn = 46;

    IconChooser() {
        fs::remove_all(folder);
        for (const char* name : {"a.png", "b.PNG", "c.png"})
            Write(name, kFlag);
    }
    ~IconChooser() override { drive.TapKey(VK_ESCAPE); }

    fs::path Write(const std::string& name, const std::string& bytes) const {
        return Testing::WriteScratchFile("icons/" + name, bytes);
    }

    void Open() {
        form->Setup(Platform::FromUtf8(folder.native()));
        Reopen();
    }
    void Reopen() {
        chosen.reset();
        thread.Start([this] { chosen = form->Choose(nullptr); });
    }

    HWND List() const { return GetWindow(form->Handle(), GW_CHILD); }
    int Count() const { return static_cast<int>(SendMessageW(List(), LB_GETCOUNT, 0, 0)); }

    /// Scrolls to the icon; its middle on the screen.
    POINT Find(int index) {
        SendMessageW(List(), LB_SETTOPINDEX, index, 0);
        drive.Settle();
        RECT rect{};
        SendMessageW(List(), LB_GETITEMRECT, index, reinterpret_cast<LPARAM>(&rect));
        POINT middle{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
        ClientToScreen(List(), &middle);
        return middle;
    }

    void Delete(int index) {
        drive.Click(Find(index), MouseButton::Right);
        drive.TapKey(VK_DOWN);
        drive.TapKey(VK_RETURN);
        drive.TapKey(VK_ESCAPE);
    }

    void ClickAdd() {
        RECT link{};
        GetWindowRect(GetWindow(List(), GW_HWNDNEXT), &link);
        drive.Click({link.left + 5, link.top + 5});
    }

    /// The text of the message that follows, if there is one.
    std::wstring Add(const fs::path& file) {
        ClickAdd();
        EXPECT_TRUE(Platform::AnswerFileQuestion(file));
        drive.Settle();
        const HWND box = FindWindowW(WC_DIALOG, L"Дополнительные слои");
        const std::wstring text = box ? GetDlgItemTextW(box, kMessageBoxTextId) : L"";
        if (box)
            drive.TapKey(VK_RETURN);
        return text;
    }

    const fs::path folder = Testing::ScratchFolder() / "icons/";
    TestDrive drive;
    std::optional<TIconChooseForm> form = std::make_optional<TIconChooseForm>();
    std::optional<bool> chosen;
    WindowThread thread;
};

TEST_F(IconChooser, LeavesOutWhatIsNoReadablePicture) {
    Write("cut.png", kFlag.substr(0, kFlag.size() / 2));
    Write("text.jpg", "no picture");
    Write("empty.ico", "");
    Write("flag.gif", kFlag);
    Open();
    EXPECT_EQ(Count(), kFirstOwn + 3);
}

TEST_F(IconChooser, GivesThePictureWithItsHotSpot) {
    Open();
    const std::tuple<int, const wchar_t*, double, double> cases[] = {
        {0, L"defpin.png", 0, 1},       {1, L"defnote.png", 0.5, 1},        {22, L"defsituation9.png", 0.5, 0.5},
        {23, L"defflag1.png", 0, 1},    {41, L"defnum110.png", 0.5, 1},     {43, L"defarrow2.png", 1, 0.5},
        {45, L"defarrow4.png", 0, 0.5}, {kFirstOwn + 1, L"b.PNG", 0.5, 0.5}};
    for (const auto& [index, name, hotX, hotY] : cases) {
        drive.Click(Find(index));
        drive.TapKey(VK_RETURN);
        EXPECT_EQ(chosen, true);
        EXPECT_EQ(std::tie(form->Filename, form->HotX, form->HotY), std::make_tuple(std::wstring(name), hotX, hotY));
        EXPECT_TRUE(PictureIcon(form->Picture, {64, 64})) << index;
        Reopen();
    }
    drive.TapKey(VK_ESCAPE);
    EXPECT_EQ(chosen, false);
}

TEST_F(IconChooser, DeletesOnlyTheUsersOwn) {
    Open();
    Delete(kFirstOwn - 1);
    EXPECT_FALSE(chosen) << "the last key has closed the menu, where nothing could be chosen";
    EXPECT_EQ(Count(), kFirstOwn + 3);

    Delete(kFirstOwn);
    Reopen();
    EXPECT_EQ(Count(), kFirstOwn + 2);
    EXPECT_FALSE(fs::exists(folder / "a.png"));
    EXPECT_TRUE(fs::exists(folder / "b.PNG"));
}

TEST_F(IconChooser, AddsCopiesOfPictures) {
    const std::string other = *ResourcePicture(L"defflag2");
    const fs::path added = Testing::WriteScratchFile("elsewhere/c.png", other);
    Open();
    EXPECT_EQ(Add(added), L"");
    EXPECT_EQ(Testing::ReadBytes(folder / "c.png"), other);
    EXPECT_EQ(Count(), kFirstOwn + 4);
    // It lies in the folder already.
    EXPECT_EQ(Add(folder / "a.png"), L"");
    EXPECT_EQ(Testing::ReadBytes(folder / "a.png"), kFlag);
    drive.TapKey(VK_ESCAPE);

    Open();
    EXPECT_EQ(Count(), kFirstOwn + 3);
}

TEST_F(IconChooser, RefusesOtherFiles) {
    Open();
    EXPECT_EQ(Add(Testing::WriteScratchFile("elsewhere/flag.gif", kFlag)), L"Неподдерживаемый формат файла: \"GIF\".");
    EXPECT_EQ(Add(Testing::WriteScratchFile("elsewhere/flag", kFlag)), L"Неподдерживаемый формат файла: \"\".");
    EXPECT_EQ(Add(Testing::WriteScratchFile("elsewhere/a.png", "text")), L"Не удалось прочитать картинку \"a.png\".");
    EXPECT_EQ(Count(), kFirstOwn + 3);
    EXPECT_EQ(Testing::ReadBytes(folder / "a.png"), kFlag);
}

TEST_F(IconChooser, MayEndWhileAFileIsBeingChosen) {
    Open();
    ClickAdd();
    thread.Run([this] { DestroyWindow(form->Handle()); });
    drive.Settle();
    EXPECT_FALSE(Platform::AnswerFileQuestion(""));
    EXPECT_EQ(chosen, false);
}

TEST(PictureList, ShowsCaptionsAndPicturesOfFilesInOneRow) {
    TestDrive drive;
    TPictureList list;
    list.Orientation = toHorizontal;
    list.Thumbnails.resize(3);
    list.Thumbnails[2] = {.Source = tsFile,
                          .Filename = Platform::FromUtf8(Testing::WriteScratchFile("flag.png", kFlag).native()),
                          .Caption = L"Флаг"};
    const DialogTemplate layout{.width = 300,
                                .height = 100,
                                .items = {{WC_LISTBOX, L"", 10, LBS_OWNERDRAWFIXED | LBS_MULTICOLUMN, 0, 0, 300, 100}},
                                .inPixels = true};
    const HWND dialog = CreateDialogIndirectW(layout, nullptr, [](auto...) { return 0; });
    ShowWindow(dialog, SW_SHOW);
    list.Attach(GetDlgItem(dialog, 10));
    drive.Settle();
    EXPECT_TRUE(list.Thumbnails[2].Picture);
    const RECT last = list.ItemRect(2);
    EXPECT_EQ(list.ItemAt({last.left + 5, last.bottom - 5}), 2);
    EXPECT_EQ(last.top, list.ItemRect(0).top);
    DestroyWindow(dialog);
}

TEST(BuiltInIcons, AreFiftyDifferentPicturesOf16To32Pixels) {
    std::set<std::string> pictures;
    for (const TJQRaster& raster : TIconChooseForm::rasPicts().Items) {
        ASSERT_TRUE(PictureIcon(raster.GetPicture(), {64, 64})) << Platform::ToUtf8(raster.Tag);
        const std::string& png = *pictures.insert(*raster.GetPicture()).first;
        EXPECT_THAT((std::vector<int>{png[19], png[23]}), testing::Each(testing::AllOf(Ge(16), Le(32))));
    }
    EXPECT_EQ(pictures.size(), 50u);
}

} // namespace
