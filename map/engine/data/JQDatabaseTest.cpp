#include "map/engine/data/JQDatabase.h"

#include "core/file/FileView.h"
#include "core/text/Conversion.h"
#include "map/engine/data/MapText.h"
#include "map/engine/data/coders/JQCompressor.h"
#include "map/engine/data/stream/JQLimitedInputStream.h"
#include "map/engine/data/testing/CountingStream.h"
#include "map/engine/data/testing/ErrorText.h"
#include "map/engine/data/testing/ShapeText.h"
#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace jqMap::jqcmp {
namespace {

using Bytes = std::vector<std::uint8_t>;
using Oids = std::set<std::uint32_t>;
using namespace std::literals;
using Tesvil::as_text;

enum HouseField { kOid, kName, kNote, kFloors, kShape };

constexpr int kSpacing = 1000;
const GeoRect kEverywhere(INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX);

std::string ErrorOf(const std::function<void()>& action) {
    return Testing::ErrorText<JqException>(action);
}

/// Houses on a square grid, written in no helpful order. Every 13th has no shape, every 5th no floors.
struct Town {
    int Count() const { return side * side; }
    int OidOf(int house) const { return 100'003 * (house + 1) % 1'000'000'007; }
    std::wstring NameOf(int house) const { return L"улица Мира " + std::to_wstring(house % 50); }
    std::wstring NoteOf(int house) const { return house % 3 ? L" ё  " + std::to_wstring(house) : L""; }

    GeoObject ShapeOf(int house) const {
        if (house % 13 == 0)
            return {};
        const int cell = house * 7919 % Count();
        const int x = 40'000'000 + cell % side * kSpacing;
        const int y = -600'000'000 + cell / side * kSpacing;
        GeoComplex walls(kPartRing, {{x, y}, {x + 500, y}, {x + 400 + house % 99, y + 600}, {x, y + 500}}, kOuterRing);
        walls.SetHeight(house % 4 * 300);
        GeoObject shape(walls);
        if (house % 7 == 0) {
            shape.AddPart({kPartAnnotation, {{x, y}, {x + 90, y}}});
            shape.SetText(L"школа");
        }
        shape.SetLayerCode(6);
        return shape;
    }

    Bytes Write() const {
        JQTableWriter houses("HOUSES",
                             {{"OID", kFieldOid},
                              {"NAME", kFieldString, L"Address"},
                              {"NOTE", kFieldString, L"", "CharString"},
                              {"FLOORS", kFieldInteger},
                              {"SHAPE", kFieldShape}},
                             L"Buildings");
        houses.SetRowsPerBlock(rowsPerBlock);
        for (int house = 0; house < Count(); ++house)
            houses.AddRow({OidOf(house), NameOf(house), NoteOf(house), house % 5 ? JQCell(house % 5 - 2) : JQCell(),
                           ShapeOf(house)});
        JQDatabaseWriter writer;
        writer.AddEntry("_PROJECT", "<project/>");
        writer.AddTable(houses);
        return writer.Finish();
    }

    int side = 20;
    std::uint32_t rowsPerBlock = 32;
};

/// A small table without OID field, in blocks of two rows.
Bytes Signs() {
    JQTableWriter signs("T", {{"TEXT", kFieldString}, {"PLACE", kFieldShape}});
    signs.SetRowsPerBlock(2);
    for (int i = 1; i <= 5; ++i)
        signs.AddRow({L"  sign  " + std::to_wstring(i), GeoObject({kPartPoints, {{100 - 10 * i, i}}})});
    JQDatabaseWriter writer;
    writer.AddTable(signs);
    return writer.Finish();
}

Bytes Patched(Bytes bytes, std::string_view from, std::string_view to) {
    const std::size_t at = as_text(bytes).find(from);
    EXPECT_NE(at, std::string_view::npos) << from;
    std::ranges::copy(to, &bytes.at(at));
    return bytes;
}

Oids Queried(JQDBTable& table, const GeoRect& rect) {
    Oids walked, collected;
    table.SetRectQuery(rect);
    for (std::uint32_t oid = 0; table.NextShapeInRect(&oid);)
        walked.insert(oid);
    std::vector<JQRecord> records;
    table.CollectInRect(rect, records);
    for (const JQRecord& record : records)
        collected.insert(record.shape->GetObjectId());
    EXPECT_EQ(walked, collected);
    return walked;
}

class MapContainer : public testing::Test {
protected:
    JQDBTable& Open(Bytes bytes) {
        database.OpenFromMemory(std::move(bytes));
        return *database.GetTables().at(0);
    }

    JQDatabase database;
    const Town town;
};

TEST_F(MapContainer, EntriesHaveTheBytesWorkedOutByHand) {
    JQTableWriter table("T", {{"N", kFieldInteger}});
    table.AddRow({1});
    JQDatabaseWriter writer;
    writer.AddTable(table);

    const std::string end(20, '\0');
    const std::string block = "PK\3\4\1\0\5\0\0\0\4\0\0\0\5\0\0\0\0\0"s + "\1\0\0\0\0"s + "\x08\x04\x81\x20\0"s;
    const std::string field = "PK\3\4\0\0\x32\0\0\0\x32\0\0\0\x1E\0\0\0\0\0"s +
                              "\0\0\0\0\2\0N\0\2\0N\0\x08\0Integer\0"s + "\1\0\1\0\0\0\0\0"s + block + end;
    const std::string entry = "PK\3\4\0\0\x78\0\0\0\x78\0\0\0\6\0\0\0\0\0"s + "\2\0T\0\1\0"s + field + end;
    const std::string meta = "PK\3\4\0\0\x1E\0\0\0\x1E\0\0\0\x0B\0\0\0\0\0"s + "\7\0T.meta\0\0\0"s + "\x1E\0\0\0"s +
                             std::string(16, '\0') + "\1\0\0\0\0\0\0\0T\0"s;
    EXPECT_EQ(as_text(writer.Finish()), entry + meta + end);
    EXPECT_EQ(Open(writer.Finish()).GetInteger(1, 0), 1);
}

TEST_F(MapContainer, EveryValueReadsBackByItsOid) {
    JQDBTable& houses = Open(town.Write());
    for (int house = 0; house < town.Count(); ++house) {
        const std::uint32_t oid = town.OidOf(house);
        const GeoObject shape = town.ShapeOf(house);
        EXPECT_EQ(FromMapText(houses.GetString(oid, kName)), town.NameOf(house));
        EXPECT_EQ(FromMapText(houses.GetString(oid, kNote)), town.NoteOf(house));
        EXPECT_EQ(houses.GetInteger(oid, kFloors), house % 5 ? std::optional(house % 5 - 2) : std::nullopt);
        EXPECT_EQ(Testing::ShapeText(houses.GetShape(oid)), Testing::ShapeText(&shape));
    }
    EXPECT_EQ(houses.GetShape(town.OidOf(1))->GetObjectId(), town.OidOf(1) + 0u);

    bool isNull = false;
    EXPECT_EQ(houses.GetValue(5, kName, &isNull), nullptr) << "an unknown OID";
    EXPECT_TRUE(isNull);
    EXPECT_EQ(houses.GetString(town.OidOf(1), kFloors), nullptr) << "another type";
    EXPECT_EQ(ErrorOf([&] { houses.GetValue(town.OidOf(1), 5); }), "Illegal Filed index");
}

TEST_F(MapContainer, AnIndependentReaderAgrees) {
    const auto container = Testing::WriteScratchFile("town.map", as_text(town.Write()));
    const auto dump = Testing::ScratchFolder() / "town.txt";
    const auto script = Testing::SourcePath("map/engine/data/testing/dump_container.py");
    std::ostringstream command;
    command << "python3 " << script << ' ' << container << ' ' << dump;
    ASSERT_EQ(std::system(command.str().c_str()), 0);

    std::set<std::string> expected, printed;
    for (int house = 0; house < town.Count(); ++house) {
        const GeoObject shape = town.ShapeOf(house);
        expected.insert("HOUSES|" + std::to_string(town.OidOf(house)) + '|' + WideToAnsi(town.NameOf(house)) + '|' +
                        WideToAnsi(town.NoteOf(house)) + '|' + (house % 5 ? std::to_string(house % 5 - 2) : "null") +
                        '|' + Testing::ShapeText(&shape));
    }
    std::ifstream lines(dump);
    for (std::string line; std::getline(lines, line);)
        printed.insert(line);
    EXPECT_EQ(printed, expected);
}

TEST_F(MapContainer, RectanglesFindExactlyTheShapesThatTheyMeet) {
    JQDBTable& houses = Open(town.Write());
    const GeoRect extent = database.GetExtent();
    const tagGeoPoint corner = town.ShapeOf(1).GetMax();
    for (const GeoRect& rect : {kEverywhere, extent, GeoRect(corner, corner), GeoRect(0, 0, 9, 9), GeoRect(),
                                GeoRect(extent.x1 + 2700, extent.y1 + 5000, extent.x1 + 9000, extent.y1 + 7999)}) {
        Oids expected;
        for (int house = 0; house < town.Count(); ++house) {
            if (rect.Intersects(town.ShapeOf(house).GetBounds()))
                expected.insert(town.OidOf(house));
        }
        EXPECT_EQ(Queried(houses, rect), expected);
    }
    EXPECT_EQ(Queried(houses, extent), Queried(houses, kEverywhere));
    EXPECT_EQ(ErrorOf([&] { houses.SetRectQuery(extent, kName); }), "Rect query field not a shape");
}

TEST_F(MapContainer, TablesAndFieldsAreFoundByNameOrAlias) {
    JQDBTable& houses = Open(town.Write());
    EXPECT_EQ(database.FindTable("houses"), &houses);
    EXPECT_EQ(database.FindTable("buildings", false), nullptr) << "the alias is read with the table";
    EXPECT_EQ(houses.FindField("floors"), kFloors);
    EXPECT_EQ(houses.FindField("ADDRESS", true), kName);
    EXPECT_EQ(houses.FindField("ADDRESS"), -1);
    EXPECT_EQ(database.FindTable("buildings", false), &houses);
    EXPECT_EQ(houses.GetRecordCount(), 400u);
    EXPECT_EQ(database.OpenEntry("_project"), nullptr);

    houses.Release();
    EXPECT_FALSE(houses.IsOpen());
    EXPECT_NE(houses.GetShape(town.OidOf(1)), nullptr);
    database.Close();
    EXPECT_EQ(ErrorOf([&] { database.FindTable("houses"); }), "Database not open");
    EXPECT_EQ(ErrorOf([&] { database.OpenEntry("_PROJECT"); }), "Database not open");
}

TEST_F(MapContainer, RecordsWithoutOidFieldAreNumberedInTheirOrder) {
    JQDBTable& signs = Open(Signs());
    for (std::uint32_t oid = 1; oid <= 5; ++oid)
        EXPECT_EQ(signs.GetString(oid, 0), "sign " + std::to_string(oid));
    for (const std::uint32_t oid : {0, 6})
        EXPECT_EQ(ErrorOf([&] { signs.GetValue(oid, 0); }), "Illegal OID: request OID = 0 or biger then maximumum");

    const GeoRect aroundThird(70, 0, 70, 9);
    EXPECT_EQ(Queried(signs, aroundThird), Oids{3});
    EXPECT_EQ(signs.SetRectQuery(aroundThird), 3);
    for (const int oid : {3, 4, -1})
        EXPECT_EQ(signs.NextOidInRect(), oid);
}

TEST_F(MapContainer, MetaAndSpatialIndexMayBeMissing) {
    JQDBTable& signs = Open(Patched(Patched(Signs(), ".meta", ".none"), ".spidx", ".other"));
    EXPECT_EQ(signs.SetRectQuery(kEverywhere), 0);
    EXPECT_EQ(signs.NextShapeInRect(), nullptr);
    EXPECT_TRUE(signs.GetExtent().IsEmpty());
    EXPECT_EQ(signs.GetRecordCount(), 0u);
    EXPECT_EQ(signs.GetAlias(), "T");
}

TEST_F(MapContainer, OpensAtAnOffsetOfAFile) {
    const Bytes bytes = town.Write();
    const auto path = Testing::WriteScratchFile("город.bin", "before" + std::string(as_text(bytes)) + "after");
    const std::wstring widePath = AnsiToWide(path.string());
    const auto check = [&] {
        EXPECT_EQ(as_text(*database.ReadEntry("_PROJECT")), "<project/>");
        EXPECT_EQ(Queried(*database.FindTable("HOUSES"), kEverywhere).size(), 369u);
    };

    database.Open(widePath, 6);
    const JQDBTable* table = database.FindTable("HOUSES");
    database.Open(widePath, 6);
    EXPECT_EQ(database.FindTable("HOUSES"), table);
    check();
    database.OpenFromView(Tesvil::file_view(Tesvil::file_read_win32<>(widePath), 6, bytes.size()));
    check();

    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    std::fseek(file.get(), 6, SEEK_SET);
    database.OpenFromFile(file.get(), 0);
    check();
    EXPECT_EQ(ErrorOf([&] { database.Open(L"/no/such"); }), "Can not open file: /no/such");
    EXPECT_FALSE(database.IsOpen());
}

TEST(MapStreams, WindowsEndWhereTheyOrTheirStreamEnd) {
    JQMemoryInputStream inner(Bytes{0, 1, 2, 3, 4, 5});
    JQLimitedInputStream middle(inner, 1, 3), tail(inner, 4, 100), empty(inner, 2, 0);
    EXPECT_EQ(middle.ReadNumber<std::uint8_t>(), 1);
    std::uint8_t buffer[8];
    EXPECT_EQ(tail.Read(buffer, 8), 2u);
    EXPECT_EQ(tail.Read(buffer, 8), 0u);
    EXPECT_EQ(empty.Read(buffer, 8), 0u);
    EXPECT_THROW(middle.ReadBytes(3), JqException);
    EXPECT_EQ(middle.ReadToEnd(), (Bytes{2, 3}));
    middle.Seek(-100, kFromCurrent);
    EXPECT_EQ(middle.ReadToEnd(), (Bytes{1, 2, 3}));
}

TEST_F(MapContainer, AStreetOrOneHouseReadsASmallPartOfTheFile) {
    const Town city{.side = 120, .rowsPerBlock = 128};
    auto stream = std::make_unique<CountingStream>(city.Write());
    const CountingStream& file = *stream;
    database.ReadDirectory(std::move(stream));
    JQDBTable& houses = *database.FindTable("HOUSES");

    const tagGeoPoint start = PointAdd(houses.GetExtent().GetMin(), {40 * kSpacing, 70 * kSpacing});
    std::vector<JQRecord> street;
    houses.CollectInRect({start, PointAdd(start, {10 * kSpacing, kSpacing})}, street);
    for (const JQRecord& record : street)
        EXPECT_NE(houses.GetString(record.place, kName), nullptr);
    EXPECT_GT(street.size(), 15u);
    EXPECT_LT(file.bytesRead, file.GetSize() / 20);

    EXPECT_NE(houses.GetShape(city.OidOf(9999)), nullptr);
    EXPECT_LT(file.bytesRead, file.GetSize() / 4);
}

TEST_F(MapContainer, TrimmingDropsWhatWasUsedLongestAgo) {
    auto stream = std::make_unique<CountingStream>(town.Write());
    const CountingStream& file = *stream;
    database.ReadDirectory(std::move(stream));
    JQDBTable& houses = *database.FindTable("HOUSES");
    const auto isDecodedAnew = [&](std::uint16_t block) {
        const std::size_t before = file.bytesRead;
        EXPECT_NE(houses.GetString(JQRowPlace{block, 0}, kName), nullptr);
        return file.bytesRead > before;
    };

    EXPECT_TRUE(isDecodedAnew(0));
    database.Trim();
    EXPECT_TRUE(isDecodedAnew(1));
    database.Trim();
    EXPECT_FALSE(isDecodedAnew(0));

    database.Trim(0);
    database.Trim(0);
    EXPECT_FALSE(isDecodedAnew(0));
    EXPECT_TRUE(isDecodedAnew(1));
}

TEST_F(MapContainer, EachDamageGivesItsError) {
    const struct {
        std::string_view from, to, error;
    } cases[] = {
        {"CharWord", "CharWorm", "Illegal Compressor"},
        {"CharWord\0\1\0\2"sv, "CharWord\0\1\0\1"sv, "Internal decompressor error"},
        {"TEXT", "OID\0"sv, "OID Field should be INT type"},
        {"Shape\0\4\0\xFE"sv, "Shape\0\4\0\xF0"sv, "There is no shape field"},
        {"T.spidx\0\0\0\3"sv, "T.spidx\0\0\0\4"sv, "Illegal spatial index"},
        {"T.meta\0\0\0\x1E"sv, "T.meta\0\0\0\4"sv, "Illegal meta block"},
        {"T.meta\0\0\0\x1E"sv, "T.meta\0\0\0\xFF\xFF\xFF\xFF"sv, "Unexpected end of map data"},
        {"\5\0\0\0\0\0\2\0\0"sv, "\5\0\0\0\0\0\2\0\1"sv, "Illegal block list"},
        {"\5\0\0\0\0\0\2"sv, "\5\0\0\0\0\0\1"sv, "Illegal block list"},
        {"\16\0\0\0\5\0"sv, "\15\0\0\0\5\0"sv, "Map data block is longer than declared"},
    };
    for (const auto& [from, to, error] : cases) {
        JQDBTable& signs = Open(Patched(Signs(), from, to));
        const auto readAll = [&] {
            signs.GetValue(1, 0);
            Queried(signs, kEverywhere);
        };
        EXPECT_EQ(ErrorOf(readAll), error);
        EXPECT_EQ(ErrorOf(readAll), error) << "nothing stays half open";
    }

    Bytes cut = Signs();
    cut.pop_back();
    EXPECT_THROW(database.OpenFromMemory(cut), JqException);
    EXPECT_FALSE(database.IsOpen());
}

void ReadEverything(JQDBTable& table) {
    for (const std::uint32_t oid : Queried(table, kEverywhere)) {
        for (int field = 0; field < table.GetFieldCount(); ++field)
            table.GetValue(oid, field);
        if (const GeoObject* shape = table.GetShape(oid)) {
            shape->IsPointInArea(ObjectRepresentativePoint(*shape));
            shape->DistanceTo(GeoRect(0, 0, 5, 5), kToArea);
            shape->GetText();
        }
    }
}

TEST_F(MapContainer, RandomDamageGivesAnErrorOrData) {
    const std::string sound[] = {std::string(as_text(Town{.side = 6, .rowsPerBlock = 20}.Write())),
                                 std::string(as_text(Signs()))};
    unsigned refused = 0;
    for (unsigned seed = 0; seed < Testing::DamageRounds(400); ++seed) {
        const std::string bytes = Testing::Damaged(sound[seed % 2], seed);
        refused += ErrorOf([&] {
                       database.OpenFromMemory({bytes.begin(), bytes.end()});
                       for (const auto& table : database.GetTables())
                           ReadEverything(*table);
                   }) != "no error";
    }
    EXPECT_GT(refused, 0u);
}

TEST_F(MapContainer, ASingleShapeIsTheOneOfItsWholeBlock) {
    const Town small{.side = 6, .rowsPerBlock = 20};
    const std::string sound(as_text(small.Write()));
    for (unsigned seed = 0; seed < Testing::DamageRounds(400); ++seed) {
        const std::string bytes = seed == 0 ? sound : Testing::Damaged(sound, seed);
        const auto read = [&](bool single) {
            std::string text;
            const std::string error = ErrorOf([&] {
                database.OpenFromMemory({bytes.begin(), bytes.end()});
                JQDBTable* houses = database.FindTable("HOUSES");
                if (!houses || houses->GetShapeField() != kShape)
                    return;
                const std::uint32_t oid = small.OidOf(seed % small.Count());
                const void* shape = single ? houses->GetShape(oid) : houses->GetValue(oid, kShape);
                text = Testing::ShapeText(static_cast<const GeoObject*>(shape));
            });
            return text + error;
        };
        EXPECT_EQ(read(true), read(false)) << seed;
    }
}

TEST(MapWriter, RefusesWhatTheFormatCannotHold) {
    const GeoObject dot({kPartPoints, {{1, 1}}});
    const std::vector<std::vector<JQCell>> tables[] = {
        {{0, L"", dot}},
        {{JQCell(), L"", dot}},
        {{7, L"", dot}, {7, L"", dot}},
        {{kNullInteger, L"", dot}},
        {{1, std::wstring(257, L'я'), dot}},
        {{1, 2, dot}},
        {{1, L""}},
        {{1, L"", JQCell()}},
    };
    for (const auto& rows : tables) {
        JQTableWriter table("T", {{"OID", kFieldOid}, {"NAME", kFieldString}, {"SHAPE", kFieldShape}});
        const auto write = [&] {
            for (const auto& row : rows)
                table.AddRow(row);
            table.Encode();
        };
        EXPECT_THROW(write(), JqException) << &rows - tables;
    }

    JQDatabaseWriter writer;
    writer.AddEntry("A", "x");
    EXPECT_THROW(writer.AddEntry("A", "y"), JqException);
    EXPECT_THROW(writer.AddEntry("B", ""), JqException);
}

TEST_F(MapContainer, ATableMayHaveNoRows) {
    JQDatabaseWriter writer;
    writer.AddTable(JQTableWriter("T", {{"OID", kFieldOid}, {"SHAPE", kFieldShape}}));
    JQDBTable& table = Open(writer.Finish());
    EXPECT_EQ(Queried(table, kEverywhere), Oids());
    EXPECT_EQ(table.GetShape(1), nullptr);
}

} // namespace
} // namespace jqMap::jqcmp
