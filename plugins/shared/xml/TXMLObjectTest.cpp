#include "plugins/shared/xml/TXMLObject.h"

#include "platform/objects/ComError.h"
#include "plugins/shared/xml/XmlTree.h"

#include <gtest/gtest.h>

namespace {

TXMLObject Parse(std::string_view xml) {
    const auto tree = XmlTree::Parse(xml);
    return {tree, tree->Root()};
}

HRESULT FailureOf(auto call) try {
    call();
    return S_OK;
} catch (const _com_error& error) {
    return error.Error();
}

TEST(TXMLObject, AValueIsTheWholeTextOfTheFirstChildThatHasContent) {
    constexpr std::pair<std::string_view, std::wstring_view> kCases[] = {
        {"<a/>", L""},
        {"<a><b/><B>x</B><b>y</b></a>", L"x"},
        {"<a><!--b--><b>\n <![CDATA[<i>]]>\n tail</b></a>", L"<i>\n tail"},
        {"<a><b><!--c-->1,2<!--d--></b></a>", L"1,2"},
        {"<a><b><i>x</i></b><b>y</b></a>", L""},
        {"<a><b>\n  x &amp; y </b></a>", L"\n  x & y "},
    };
    for (const auto& [xml, value] : kCases)
        EXPECT_EQ(Parse(xml).GetFieldValueEx(L"b"), value) << xml;
}

TEST(TXMLObject, ChildrenAreWalkedInOrder) {
    TXMLObject object = Parse("<a> <b/> <![CDATA[x]]> <!--y--> <?z?> <c/></a>");
    const auto walk = [&] {
        std::wstring names;
        while (const auto item = object.Next()) {
            names += item->NodeName() + std::to_wstring(static_cast<int>(item->ItemType())) + L" ";
            object.IsChildExists(L"b");
        }
        return names;
    };
    EXPECT_EQ(walk(), L"b4 #cdata-section2 #comment1 z0 c4 ");
    EXPECT_EQ(object.Next(), nullptr);
    object.ResetIterator();
    object.Next();
    object.RemoveChild(L"b");
    object.AppendNode(L"d");
    EXPECT_EQ(walk(), L"#cdata-section2 #comment1 z0 c4 d4 ");

    EXPECT_EQ(object.ChildCount(), 5);
    EXPECT_EQ(dynamic_cast<TXMLCData&>(*object.GetChild(0)).Data(), L"x");
    EXPECT_EQ(object.GetChild(5), nullptr);
    EXPECT_EQ(object.GetChild(-1), nullptr);
}

TEST(TXMLObject, TextBesideElementsStopsAWalk) {
    TXMLObject object = Parse("<a><b/>text<c/></a>");
    EXPECT_TRUE(object.Next());
    EXPECT_EQ(FailureOf([&] { object.Next(); }), E_NOINTERFACE);
    EXPECT_EQ(FailureOf([&] { object.GetChild(1); }), E_NOINTERFACE);
    EXPECT_TRUE(object.IsChildExists(L"C"));
}

TEST(TXMLObject, EmptyValuesAreNotWritten) {
    TXMLObject object = Parse("<a/>");
    object.AppendFieldEx(L"b", L"");
    object.AppendFieldEx(L"", L"x");
    object.AppendAttributeEx(L"c", L"");
    EXPECT_EQ(object.ChildCount() + object.AttrCount(), 0);

    object.AppendAttribute(L"c", 2.5);
    object.AppendAttributeEx(L"c", L"3");
    EXPECT_EQ(object.AttrCount(), 1);
    EXPECT_EQ(object.FindAttribute(L"C"), nullptr);
    EXPECT_EQ(object.GetAttributeValueEx(L"c"), L"3");
}

TEST(TXMLObject, WhatWouldSpoilTheDocumentIsRefused) {
    TXMLObject object = Parse("<a/>");
    for (const wchar_t* name : {L"", L"a b", L"1", L"a><b", L"x='"}) {
        EXPECT_THROW(object.AppendNode(name), std::invalid_argument);
        EXPECT_THROW(object.AppendAttribute(name, L"x"), std::invalid_argument);
    }
    EXPECT_THROW(object.AppendComment(L"a--b"), std::invalid_argument);
    EXPECT_THROW(object.AppendComment(L"a-"), std::invalid_argument);
    EXPECT_EQ(object.ChildCount() + object.AttrCount(), 0);
}

TEST(TXMLObject, AValueReplacesTheFirstText) {
    TXMLObject object = Parse("<a/>");
    EXPECT_TRUE(object.IsEmpty());
    object.SetAsString(L"x");
    object.SetAsString(L"<y>&amp;");
    EXPECT_EQ(object.ChildCount(), 1);
    EXPECT_EQ(object.AsString(), L"<y>&amp;");

    TXMLObject nested = Parse("<a><b>x<c/></b>tail</a>");
    EXPECT_FALSE(nested.IsEmpty());
    nested.SetAsString(L"y");
    EXPECT_EQ(nested.GetFieldValueEx(L"b"), L"y");
    EXPECT_EQ(nested.FindChild(L"b")->ChildCount(), 1);
}

TEST(TXMLField, HoldsNumbersDatesAndBytes) {
    TXMLObject field = Parse("<a/>");
    EXPECT_EQ(field.AsInteger(), 0);
    EXPECT_EQ(field.AsFloat(), 0);

    field.SetAsInt64(-5'000'000'000);
    EXPECT_EQ(field.AsInt64(), -5'000'000'000);
    EXPECT_EQ(FailureOf([&] { field.AsInteger(); }), DISP_E_OVERFLOW);
    field.SetAsFloat(0.1 + 0.2);
    EXPECT_EQ(field.AsString(), L"0.3");
    EXPECT_EQ(field.AsFloat(), 0.3);
    EXPECT_EQ(FailureOf([&] { field.AsInteger(); }), DISP_E_TYPEMISMATCH);
    field.SetAsBase64("a\xFF");
    EXPECT_EQ(field.AsString(), L"Yf8=");
    EXPECT_EQ(field.AsBase64(), "a\xFF");
    EXPECT_EQ(FailureOf([&] { field.AsFloat(); }), DISP_E_TYPEMISMATCH);

    constexpr DATE kLastOfJanuary = 40209; // 2010
    field.SetAsDateTime(kLastOfJanuary + 14 / 24.0);
    EXPECT_EQ(field.AsString(), L"20100131");
    EXPECT_EQ(field.AsDateTime(), kLastOfJanuary);
    for (const wchar_t* text : {L"2010", L"20100231", L"2010x131", L"201001", L""}) {
        field.SetAsString(text);
        EXPECT_EQ(field.AsDateTime(), 0) << text;
    }
}

} // namespace
