#include "plugins/shared/xml/XmlWriter.h"

#include "plugins/shared/xml/XmlInMemory.h"

#include <gtest/gtest.h>

namespace {

TEST(XmlWriter, WritesWhatIsReadBack) {
    const std::wstring text = L" <b>\"a\" & 'b'</b>]]>\t\n\r я\xD83D\xDE00 ]]>";
    XmlWriter xml;
    xml.Begin(L"a");
    xml.AddField(L"b", text);
    xml.AddAttribute(L"c", text); // after the content
    xml.Begin(L"d");
    xml.AddCData(text.substr(0, text.find(L'\r')));
    xml.End();
    xml.Begin(L"e");
    xml.AddText(L"\x1\xD83D\xFFFF"); // neither a character nor a whole one
    xml.End();
    xml.Begin(L"f");
    xml.End();
    xml.End();

    const auto element = ParseXml(xml.Text());
    ASSERT_TRUE(element) << xml.Text();
    EXPECT_EQ(element->GetFieldValueEx(L"b"), text);
    EXPECT_EQ(element->GetAttributeValueEx(L"c"), text);
    EXPECT_EQ(element->GetFieldValueEx(L"d"), text.substr(0, text.find(L'\r')));
    EXPECT_EQ(element->GetFieldValueEx(L"e"), L"\xFFFD");
    EXPECT_TRUE(xml.Text().ends_with("<f/></a>"));
}

} // namespace
