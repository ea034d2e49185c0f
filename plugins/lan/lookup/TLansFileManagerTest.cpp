#include "plugins/lan/lookup/TLansFileManager.h"

#include "platform/text/CodePages.h"
#include "plugins/lan/files/NetworkFiles.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace LumoLan;

namespace {

constexpr DATE kIssue = 40878; // 2011-12-01

class FileManager : public testing::Test {
protected:
    std::wstring Folder(const std::string& name) const {
        return Platform::FromUtf8((Testing::ScratchFolder() / name).string());
    }

    /// Each file has one network, with the file's name.
    void WriteFile(const std::string& path, const std::wstring& city, DATE date) const {
        std::filesystem::create_directories((Testing::ScratchFolder() / path).parent_path());
        TLansFileRec file{.Header = {.Code = TLansFile::kCode, .CityName = city, .BaseDate = date}};
        file.Cards.push_back({.Title = Platform::FromUtf8(path)});
        TLansFile::Write(Folder(path), file);
    }

    std::wstring Loaded() { return files.FileRec().Cards.empty() ? L"" : files.FileRec().Cards[0].Title; }

    TLansFileManager files{L"Town Ёж", kIssue};
};

TEST_F(FileManager, PassesOverWhatIsUnusable) {
    WriteFile("shipped/cut.jqlf", L"Town Ёж", kIssue);
    std::filesystem::resize_file(Testing::ScratchFolder() / "shipped/cut.jqlf", 45);
    Testing::WriteScratchFile("shipped/empty.jqlf", "");
    std::filesystem::create_directory(Testing::ScratchFolder() / "shipped/folder.jqlf");
    WriteFile("shipped/.hidden.jqlf", L"Town Ёж", kIssue);
    WriteFile("shipped/foreign.jqlf", L"Town", kIssue);
    WriteFile("shipped/new.JQLF", L"TOWN Ёж", kIssue + 0.75);
    WriteFile("shipped/h-old.jqlf", L"Town Ёж", kIssue - 30.5);

    EXPECT_EQ(files.FindVersionFile(Folder("shipped")), Folder("shipped/new.JQLF"));
    EXPECT_EQ(Loaded(), L"shipped/new.JQLF");
    EXPECT_TRUE(files.IsOfOpenIssue());
    EXPECT_EQ(files.FindNamedFile(Folder("shipped")), Folder("shipped/h-old.jqlf"));
    EXPECT_EQ(Loaded(), L"shipped/h-old.jqlf");
    EXPECT_FALSE(files.IsOfOpenIssue());
    EXPECT_EQ(files.FindNamedFile(Folder("missing")), L"");
}

TEST_F(FileManager, ConvertsADocumentInAnyEncoding) {
    const auto document = [](const std::wstring& start, const std::wstring& city) {
        return start + L"<VeskLans><MapName>" + city +
               L"</MapName><VeskLan><Identifier><MapName>-</MapName><ProviderName>Сеть</ProviderName>"
               L"<TradeMark>AAAAAFBORw==</TradeMark></Identifier></VeskLan></VeskLans>";
    };
    const std::wstring text = document(L"", L"Town Ёж");
    Testing::WriteScratchFile("xml/a.jql", Platform::ToUtf8(text.substr(0, text.size() - 5)));
    Testing::WriteScratchFile("xml/b.jql", Platform::ToUtf8(document(L"", L"Town Ёжик")));
    // Only the first city that a document names counts, however far from its start.
    const std::wstring gap(100'000, L' ');
    Testing::WriteScratchFile("xml/c.jql", Platform::ToUtf8(document(gap, L"Ям") + L"<MapName>Town Ёж"));
    EXPECT_EQ(files.FindOldFile(Folder("xml")), L"");
    Testing::WriteScratchFile("xml/c.jql", Platform::ToUtf8(document(gap, L"Town Ёж")));
    EXPECT_EQ(files.FindOldFile(Folder("xml")), Folder("xml/c.jql"));

    for (const std::string& bytes :
         {Platform::ToUtf8(text), Platform::ToCp1251(text), Platform::ToUtf16Bytes(L"\uFEFF" + text)}) {
        Testing::WriteScratchFile("xml/c.jql", bytes);
        EXPECT_EQ(files.FindOldFile(Folder("xml")), Folder("xml/c.jql"));
        EXPECT_EQ(Loaded(), L"Сеть");
    }
}

} // namespace
