#include "stat/files/fields/Schema.h"

#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

using namespace std::literals;
using Testing::ErrorOf;

namespace Stat::ExtStat {
namespace {

CommonAttributeFieldSet SchemaOf(const std::wstring& sections) {
    return XML2StatCollectorSchema(L"<data_structure>" + sections + L"</data_structure>");
}

VARIANT Date(DATE date) {
    return {.vt = VT_DATE, .date = date};
}

TEST(Schema, EachFaultGivesItsError) {
    const auto counted = [](const std::wstring& field) { return L"<record_content>" + field + L"</record_content>"; };
    const std::pair<std::wstring, const char*> kCases[] = {
        {L"<table_id>", "Error in XML2StatCollectorSchema during XML parsing"},
        {L"<!-- remark -->", "Unknown node inside data_structure"},
        {L"<table_id/><table_id/>", "Unknown node inside data_structure"},
        {counted(L"<column/>"), "Unknown field inside table_id"},
        {counted(L"<field size='1'/>"), "Unknown attribute in field description"},
        {L"<table_id><field type='int'/></table_id>" + counted(L"<field/>"), "Non unique tag present"},
        {L"<record_id><field type='int' agg='min'/></record_id>", "Cannot use functions in record_id fields"},
        {counted(L"<field type='uint'/>"), "Cannot use nonfunctional field in record_content fields"},
        {counted(L"<field type='string' agg='max'/>"), "Cannot use string field in record_content fields"},
        {counted(L"<field type='time' agg='sum'/>"), "Cannot use sum as function of date field"},
        {counted(L"<field type='Uint' agg='sum'/>"), "Invalid stat field description"},
    };
    for (const auto& [sections, error] : kCases)
        EXPECT_EQ(ErrorOf([&] { SchemaOf(sections); }), error);
    EXPECT_EQ(ErrorOf([] { XML2StatCollectorSchema(L"<metadata/><data_structure/>"); }),
              "not found node: data_structure");
}

TEST(Schema, ItsTextReadsBackAsTheSame) {
    const auto schema = SchemaOf(L"<record_content><field agg='sum' tag='a&quot;' type='uint'>Р &amp; &lt;</field>"
                                 L"</record_content><record_id/>");
    EXPECT_EQ(schema.ToXml(), L"<data_structure><record_content><field type=\"uint\" tag=\"a&quot;\" agg=\"sum\">"
                              L"Р &amp; &lt;</field></record_content></data_structure>");
    EXPECT_TRUE(XML2StatCollectorSchema(L"<metadata>" + schema.ToXml() + L"</metadata>") == schema);
    EXPECT_FALSE(SchemaOf(L"") == schema);

    // A format that differs from its own file would get a new file at each flush.
    for (const std::wstring description : {L"A & B", L"<![CDATA[ A  &\nB ]]>", L"A&#10;B&#32;"}) {
        const auto odd = SchemaOf(L"<table_id><field type='int'>" + description + L"</field></table_id>");
        EXPECT_TRUE(XML2StatCollectorSchema(odd.ToXml()) == odd);
    }
}

TEST(Fields, HaveTheBytesWorkedOutByHand) {
    constexpr DATE kSecond = 1.0 / 86400;
    const std::tuple<FieldType, Variant, std::string> kCases[] = {
        {FieldType::String, L"Да1", "\x09\x03\x14\x30\x31\x02\x04\x00\x04\x01"s},
        {FieldType::Uint, L"128", "\x80\x80"},
        {FieldType::Int, -1, "\xFF\xFF\xFF\xFF"},
        {FieldType::Date, Date(40179.75), "\xC0\x9C\xF3"},
        {FieldType::Time, Date(40179.75), "\xC0\xFD\x20"},
        {FieldType::TimeStamp, Date(40179 + 4.9 * kSecond), "\xC0\x9C\xF3\x05"},
        {FieldType::TimeStamp, Date(40180 - 0.1 * kSecond), "\xC0\x9C\xF3\xC1\x51\x7F"},
    };
    for (const auto& [type, value, expected] : kCases) {
        const FieldAttributes field{.type = type};
        std::string bytes, again;
        field.Write(bytes, field.FromVariant(value));
        EXPECT_EQ(bytes, expected);
        Tesvil::memory_cursor cursor(bytes);
        field.Write(again, field.Read(cursor));
        EXPECT_EQ(again, expected);
    }
}

TEST(Fields, RefuseValuesOfAnotherKind) {
    FieldSet fields(SchemaOf(L"<table_id><field type='string' tag='s'/><field type='date' tag='d'/>"
                             L"<field type='uint' tag='u'/></table_id>")
                        .tableId);
    EXPECT_EQ(ErrorOf([&] { fields.SetValue(L"s", Variant(1)); }), "Type mismatch");
    EXPECT_EQ(ErrorOf([&] { fields.SetValue(L"d", Variant(1.0)); }), "Type mismatch");
    EXPECT_EQ(ErrorOf([&] { fields.SetValue(L"d", Date(std::nan(""))); }), "Type mismatch");
    EXPECT_EQ(ErrorOf([&] { fields.SetValue(L"U", Variant(1)); }), "invalid field tag");
    EXPECT_ANY_THROW(fields.SetValue(L"u", Variant(-1)));
    EXPECT_EQ(fields.GetValue(L"u").vt, VT_UINT);
}

} // namespace
} // namespace Stat::ExtStat
