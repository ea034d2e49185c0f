#include "plugins/notes/model/Categories.h"

#include <gtest/gtest.h>
#include <tinyxml.h>

namespace {

using namespace LumoNotes;

TEST(Categories, KnowTheirTagsAndNames) {
    const std::tuple<std::wstring, int, bool> tags[] = {{L"MYUNIQUETAG", -1, false},   {L"MYUNIQUETAG0", 0, true},
                                                        {L"MYUNIQUETAG6x", 6, true},   {L"MYUNIQUETAG7", 7, false},
                                                        {L"MYUNIQUETAG12", 12, false}, {L"MYUNIQUETAGx", 0, true},
                                                        {L"elevenchars3", 3, false},   {L"", -1, false}};
    for (const auto& [tag, index, isCategory] : tags) {
        EXPECT_EQ(Categories::IndexOfTag(tag), index);
        EXPECT_EQ(Categories::IsCategoryTag(tag), isCategory);
    }
    EXPECT_FALSE(Categories::IsCategoryTag(L"MYUNIQUETAG99999999999999999999"));

    Categories categories;
    EXPECT_EQ(categories.Name(6), L"оранжевый");
    EXPECT_EQ(categories.Name(-1) + categories.Name(7), L"");
    EXPECT_FALSE(categories.SetName(2, L"зеленый"));
    EXPECT_TRUE(categories.SetName(2, L"кафе"));
    EXPECT_EQ(categories.NameOfTag(categories.Tag(2)), L"кафе");
    EXPECT_EQ(CategoryImageSet::MakeImageHtml(3), L"<a href= \"MYUNIQUETAG3\"><img id=\"MYUNIQUETAG3\" "
                                                  L"src=\"MYUNIQUETAG3\" align=\"middle\"></a>");
    EXPECT_EQ(CategoryImageSet::MakeImageHtml(7), L"");
}

TEST(Categories, TakeSevenNamesOrNone) {
    Categories categories;
    const auto load = [&](const std::string& list) {
        categories.SetName(0, L"другой");
        TiXmlDocument document;
        document.Parse(("<a><Categories>" + list + "</Categories></a>").c_str(), nullptr, TIXML_ENCODING_UTF8);
        categories.Load(*document.RootElement());
        return categories.Name(0);
    };
    const std::string six = "<Category>a</Category><x>b</x><x>c</x><x>d</x><x>e</x><x>f</x>";
    EXPECT_EQ(load(six + "<x>g</x>"), L"a");
    for (const std::string& list : {std::string(), six, six + "<x/>", six + "<x> </x>", six + "<x>g</x><x>h</x>"})
        EXPECT_EQ(load(list), L"красный") << list;
}

} // namespace
