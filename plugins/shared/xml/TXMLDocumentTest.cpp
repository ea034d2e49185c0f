#include "plugins/shared/xml/TXMLDocument.h"

#include "platform/objects/ComError.h"
#include "platform/text/CodePages.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "plugins/shared/xml/XmlTree.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace Platform;

namespace {

std::wstring Scratch(std::string_view name) {
    return FromUtf8((Testing::ScratchFolder() / name).string());
}

std::wstring File(std::string_view bytes) {
    return FromUtf8(Testing::WriteScratchFile("document.xml", bytes).string());
}

std::string Utf16(std::wstring_view text) {
    return "\xFF\xFE" + ToUtf16Bytes(text);
}

std::string Written(const TXMLDocument& document) {
    EXPECT_EQ(document.WriteDocument(Scratch("written.xml")), TXMLDocument::Done);
    std::string bytes = Testing::ReadBytes(Testing::ScratchFolder() / "written.xml");
    EXPECT_TRUE(bytes.starts_with("\xFF\xFE"));
    return ToUtf8(FromUtf16Bytes(bytes.substr(2)));
}

struct Loaded : TXMLDocument {
    explicit Loaded(std::string_view xml) { EXPECT_EQ(LoadDocument(File(xml)), Done); }
    TXMLObject* operator->() { return Root(); }
};

TEST(TXMLDocument, LoadsEveryEncoding) {
    constexpr wchar_t kDocument[] = L"<a><name>Щёлково</name></a>";
    const std::string bigEndian = [&] {
        std::string bytes = Utf16(kDocument);
        for (std::size_t i = 0; i < bytes.size(); i += 2)
            std::swap(bytes[i], bytes[i + 1]);
        return bytes;
    }();
    const std::string files[] = {
        ToUtf8(kDocument),  "\xEF\xBB\xBF" + ToUtf8(kDocument),
        Utf16(kDocument),   Utf16(std::wstring(L"<?xml version=\"1.0\" encoding=\"UTF-16\"?>") + kDocument),
        bigEndian,          "<?xml version=\"1.0\" encoding=\"windows-1251\"?>" + ToCp1251(kDocument),
        ToCp1251(kDocument)};
    for (const std::string& file : files)
        EXPECT_EQ(Loaded(file)->GetFieldValueEx(L"name"), L"Щёлково");
    const std::string mislabelled = "<?xml version=\"1.0\" encoding=\"UTF-16\"?>" + ToUtf8(kDocument);
    EXPECT_EQ(TXMLDocument().LoadDocument(File(mislabelled)), TXMLDocument::Failed);
}

TEST(TXMLDocument, OpensNothingButTheDocument) {
    const std::string secret = Testing::WriteScratchFile("secret", "secret").string();
    EXPECT_EQ(Loaded("<!DOCTYPE a SYSTEM 'absent.dtd' [<!ELEMENT a ANY>]><a><b>x</b></a>")->GetFieldValueEx(L"b"),
              L"x");

    std::string bomb = "<!DOCTYPE a [<!ENTITY e0 'xxxxxxxxxx'>";
    for (int i = 1; i < 12; ++i) {
        const std::string inner = "&e" + std::to_string(i - 1) + ";";
        bomb += "<!ENTITY e" + std::to_string(i) + " '" + inner + inner + inner + inner + inner + inner + inner + "'>";
    }
    TXMLDocument document;
    for (const std::string& file :
         {"<!DOCTYPE a [<!ENTITY e SYSTEM '" + secret + "'>]><a>&e;</a>",
          "<!DOCTYPE a SYSTEM '" + secret + "'><a>&e;</a>", bomb + "]><a>&e11;</a>", bomb + "]><a b='&e11;'/>"}) {
        EXPECT_EQ(document.LoadDocument(File(file)), TXMLDocument::Failed) << file;
        EXPECT_EQ(document.Root(), nullptr);
    }
}

TEST(TXMLDocument, AWebAddressGoesThroughTheLoader) {
    std::wstring asked;
    TXMLDocument document([&](const std::wstring& address) {
        asked = address;
        return address.ends_with(L"a.kml") ? std::optional<std::string>("<kml/>") : std::nullopt;
    });
    EXPECT_EQ(document.LoadDocument(L"HTTP://host/a.kml"), TXMLDocument::Done);
    EXPECT_EQ(asked, L"HTTP://host/a.kml");
    EXPECT_EQ(document.Root()->NodeName(), L"kml");
    EXPECT_EQ(document.LoadDocument(L"http://host/b"), TXMLDocument::Failed);
    EXPECT_EQ(document.Root(), nullptr);
    EXPECT_EQ(TXMLDocument().LoadDocument(L"http://host/a.kml"), TXMLDocument::Failed);
}

TEST(TXMLDocument, WritesUtf16WithNamesAndSpecialTextsAsTheyWere) {
    Loaded document("<?xml version='1.0'?>\n<!-- by hand -->\n"
                    "<kml xmlns='urn:k' xmlns:atom='urn:a'>\n  <atom:name xml:lang='ru'>\n\t<![CDATA[<b>&]]>\n"
                    "</atom:name>  <x:y/>\n</kml>\n");
    EXPECT_EQ(document->GetFieldValueEx(L"Atom:Name"), L"<b>&");
    EXPECT_EQ(document->FindChild(L"atom:name")->GetAttributeValueEx(L"xml:lang"), L"ru");
    document->AppendAttribute(L"xmlns", L"urn:new");
    document->AppendFieldEx(L"name", L"\x1< \"Щ\xD83D\xDE00\r\n>");
    EXPECT_EQ(Written(document),
              "<?xml version=\"1.0\" encoding=\"UTF-16\"?><!-- by hand -->\n"
              "<kml xmlns=\"urn:new\" xmlns:atom=\"urn:a\"><atom:name xml:lang=\"ru\"><![CDATA[<b>&]]>"
              "</atom:name><x:y/><name>&lt; \"Щ\U0001F600&#13;\n&gt;</name></kml>");

    document->AppendNode(L"cdata")->AppendCData(L"]]>\x2]]>");
    document->AppendAttribute(L"a", L"1 < 2 &amp; \"3\"\n\t");
    Written(document);
    TXMLDocument again;
    ASSERT_EQ(again.LoadDocument(Scratch("written.xml")), TXMLDocument::Done);
    EXPECT_EQ(again.Root()->GetFieldValueEx(L"name"), L"< \"Щ\xD83D\xDE00\r\n>");
    EXPECT_EQ(again.Root()->GetFieldValueEx(L"cdata"), L"]]>]]>");
    EXPECT_EQ(again.Root()->GetAttributeValueEx(L"a"), L"1 < 2 &amp; \"3\"\n\t");
}

TEST(TXMLDocument, ANewDocumentReplacesAFileOnlyWhenWritten) {
    TXMLDocument document;
    TXMLObject* root = document.CreateDocument(Scratch("new.kml"), L"kml");
    ASSERT_TRUE(root);
    EXPECT_EQ(Testing::ReadBytes(Testing::ScratchFolder() / "new.kml"), Utf16(L"<?xml version=\"1.0\"?><kml></kml>"));

    const auto kept = Testing::WriteScratchFile("kept.kml", "old");
    root = document.CreateDocument(Scratch("kept.kml"), L"kml");
    ASSERT_TRUE(root);
    root->AppendFieldEx(L"name", L"x");
    EXPECT_EQ(Testing::ReadBytes(kept), "old");
    EXPECT_EQ(document.WriteDocument(Scratch("kept.kml")), TXMLDocument::Done);
    EXPECT_EQ(Testing::ReadBytes(kept), Utf16(L"<?xml version=\"1.0\" encoding=\"UTF-16\"?><kml><name>x</name></kml>"));

    EXPECT_EQ(document.WriteDocument(Scratch("")), TXMLDocument::Failed);
    document.ClearDocument();
    EXPECT_EQ(document.Root(), nullptr);
    EXPECT_EQ(document.WriteDocument(Scratch("kept.kml")), TXMLDocument::NoDocument);
    EXPECT_NE(Testing::ReadBytes(kept), "");
}

TEST(TXMLDocument, TellsWhenAFileCannotBeMade) {
    TestDrive drive;
    WindowThread thread;
    const std::wstring path = Scratch("absent/a.kml");
    TXMLObject* root = nullptr;
    thread.Start([&] {
        TXMLDocument document;
        root = document.CreateDocument(path, L"kml");
        PostQuitMessage(0);
    });
    const HWND box = GetForegroundWindow();
    EXPECT_EQ(GetWindowTextW(GetDlgItem(box, kMessageBoxTextId)), L"Невозможно создать файл: \r\n" + path);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(root, nullptr);
}

TEST(TXMLDocument, ItemsOutliveTheDocumentAndTheirPlace) {
    Loaded document("<a><b c='1'>x</b><b>y</b></a>");
    const auto first = document->FindChild(L"b");
    const auto attribute = first->FindAttribute(L"c");
    first->RemoveAttribute(L"c");
    document->RemoveChild(L"b");
    EXPECT_EQ(document->GetFieldValueEx(L"b"), L"y");
    EXPECT_EQ(first->AttrCount(), 0);
    const auto second = document->FindChild(L"b");
    ASSERT_EQ(document.LoadDocument(File("<z/>")), TXMLDocument::Done);
    EXPECT_EQ(first->AsString() + second->AsString() + attribute->AsString(), L"xy1");
}

TEST(TXMLDocument, WhatLoadsFromDamagedFilesIsWrittenSoThatItLoadsAgain) {
    const std::string documents[] = {
        "<k xmlns:a='u'><a:b a:c='&lt;'>x</a:b><![CDATA[y]]]]><!--z--><d>&#1081;</d></k>",
        Utf16(L"<?xml version=\"1.0\" encoding=\"UTF-16\"?><k xmlns='u'><a b='&#13;'>Щ</a><?p q?></k>")};
    int loaded = 0;
    for (unsigned seed = 0; seed < Testing::DamageRounds(3000); ++seed) {
        const auto tree = XmlTree::Parse(Testing::Damaged(documents[seed % 2], seed));
        loaded += tree != nullptr;
        EXPECT_TRUE(!tree || XmlTree::Parse(tree->Text())) << tree->Text();
    }
    EXPECT_GT(loaded, 0);

    std::string deep;
    for (int i = 0; i < 100'000; ++i)
        deep += "<a>";
    for (int i = 0; i < 100'000; ++i)
        deep += "</a>";
    EXPECT_EQ(XmlTree::Parse(deep), nullptr);

    std::string prefixes = "<k";
    for (int i = 0; i < 1000; ++i)
        prefixes += " xmlns:a" + std::to_string(i) + "='u'";
    EXPECT_EQ(XmlTree::Parse(prefixes + "/>"), nullptr);
}

} // namespace
