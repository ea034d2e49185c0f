#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/writer/dump_reader.h"
#include "map/engine/data/MapText.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/Identify.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"
#include "map/engine/project/MapPicture.h"
#include "map/engine/project/ProjectSchema.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"
#include "tools/probe/testing/Pixels.h"

#include <gmock/gmock.h>

namespace Probe {
namespace {

using namespace jqMap;

constexpr SIZE kSize{480, 360};

std::string MapPartOf(const std::filesystem::path& city) {
    const Tesvil::file_view part = VeskData::vesk_data_file(Utf8ToWide(city.string()), false).get_map_part();
    std::string bytes(part.size(), '\0');
    part.read(0, bytes.data(), part.size());
    return bytes;
}

/// A map that is read from memory, counting the bytes.
class Map {
public:
    explicit Map(std::string bytes) {
        JQObjectFactory factory;
        project.GetDatabase().ReadDirectory(std::make_unique<CountingStream>(std::move(bytes), bytesRead));
        project.Load(factory);
    }

    /// The objects of a layer with a table, or those that a nested layer styles.
    std::vector<const GeoObject*> ObjectsOf(IJQMapLayer& layer) {
        std::vector<const GeoObject*> objects;
        layer.QueryObjects(project.GetExtent(), [&](const GeoObject& object) {
            if (!layer.GetParent() || object.GetLayerCode() == layer.GetId())
                objects.push_back(&object);
        });
        return objects;
    }

    /// A top-level layer by its code, or a nested one by its name.
    IJQMapLayer& Layer(std::string_view code, std::wstring_view name = {}) {
        IJQMapLayer* top = project.GetLayerByName(code);
        for (const auto& nested : top->GetSubLayers())
            if (FromMapText(nested->GetName()) == name)
                return *nested;
        return name.empty() ? *top : throw std::invalid_argument("no such layer");
    }

    Pixels Draw(tagGeoPoint centre, int scale) {
        MapPicture picture(project, kSize);
        picture.Show(centre, scale);
        picture.Draw(false);
        return Pixels::Of(picture.GetDC(), kSize);
    }

    std::size_t bytesRead = 0;
    JQMapProjectImpl project;

private:
    class CountingStream : public jqcmp::JQBoundedInputStream {
    public:
        CountingStream(std::string bytes, std::size_t& count)
            : JQBoundedInputStream(bytes.size()), m_bytes(std::move(bytes)), m_count(count) {}

    private:
        std::uint32_t ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) override {
            m_count += count;
            return m_bytes.copy(static_cast<char*>(buffer), count, position);
        }

        std::string m_bytes;
        std::size_t& m_count;
    };
};

class SampleMap : public testing::Test {
protected:
    tagGeoPoint PlaceOf(IJQMapLayer& layer) { return ObjectRepresentativePoint(*town.ObjectsOf(layer).at(0)); }

    COLORREF FillOf(const IJQMapLayer& layer) {
        const GraphLib& library = town.project.GetGraphLib();
        if (layer.HasSymbolKind(kLineSymbol))
            return library.Find(kLineSymbol, layer.GetSymbolCode(kLineSymbol)).GetLineSymbol().GetPen().lopnColor;
        return library.Find(kAreaSymbol, layer.GetSymbolCode(kAreaSymbol)).GetAreaSymbol().GetFill().brush.lbColor;
    }

    const std::string bytes = MapPartOf(Testing::SampleTownPath());
    Map town{bytes};
};

/// Layers whose first object shows its colour at its representative point.
constexpr std::pair<std::string_view, std::wstring_view> kPlainLayers[] = {
    {"UMLRHOUS", L"Школа"}, {"UMLRHOUS", L"Производственный корпус"}, {"UMLRROAD", L"Шоссе"},
    {"GROUND", L"Водоёмы"}, {"GROUND", L"Спортивные площадки"},
};

TEST_F(SampleMap, ObjectsShowTheirLayersColour) {
    town.project.SetLabelsShown(false);
    for (const auto& [code, name] : kPlainLayers) {
        IJQMapLayer& layer = town.Layer(code, name);
        EXPECT_EQ(town.Draw(PlaceOf(layer), 4000).At(kSize.cx / 2, kSize.cy / 2), FillOf(layer)) << WideToUtf8(name);
    }
}

TEST_F(SampleMap, OneColourChangesExactlyOneLayer) {
    constexpr COLORREF kNew = RGB(1, 2, 3);
    const auto stored = [](COLORREF colour) { return std::string(reinterpret_cast<const char*>(&colour), 4); };
    const auto library = *town.project.GetDatabase().ReadEntry(ProjectSchema::kGraphLibEntry);
    const std::size_t libraryStart = bytes.find(std::string(library.begin(), library.end()));
    town.project.SetLabelsShown(false);
    for (const auto& [code, name] : {kPlainLayers[0], kPlainLayers[1], kPlainLayers[3]}) {
        IJQMapLayer& layer = town.Layer(code, name);
        Map changed(std::string(bytes).replace(bytes.find(stored(FillOf(layer)), libraryStart), 4, stored(kNew)));
        changed.project.SetLabelsShown(false);
        Pixels expected = town.Draw(PlaceOf(layer), 8000);
        std::ranges::replace(expected.colours, FillOf(layer), kNew);
        EXPECT_THAT(expected.colours, testing::Contains(kNew));
        EXPECT_TRUE(changed.Draw(PlaceOf(layer), 8000).colours == expected.colours) << WideToUtf8(name);

        layer.SetVisible(false, false);
        changed.Layer(code, name).SetVisible(false, false);
        EXPECT_TRUE(changed.Draw(PlaceOf(layer), 8000).colours == town.Draw(PlaceOf(layer), 8000).colours);
        layer.SetVisible(true, false);
    }
}

TEST_F(SampleMap, AClickFindsWhatPeopleSee) {
    MapPicture picture(town.project, kSize);
    const auto foundAt = [&](tagGeoPoint point) {
        picture.Show(point, 4000);
        FoundObject found{};
        if (IdentifyAtPoint(town.project, picture.GetDevice(), point, 300, {&found, 1}) == 0)
            return std::string();
        return town.project.GetLayerById(found.layerId)->GetTableName();
    };
    for (const char* code : {"UMLRHOUS", "UMLRULIC", "UMLRPOIS", "UMLROSTP", "UMLRJDST"})
        EXPECT_EQ(foundAt(PlaceOf(town.Layer(code))), code);
    EXPECT_EQ(foundAt(PlaceOf(town.Layer("UMLRROAD", L"Шоссе"))), "UMLRULIC");
    EXPECT_EQ(foundAt(PlaceOf(town.Layer("GROUND", L"Леса"))), "");

    const GeoObject& school = *town.ObjectsOf(town.Layer("UMLRHOUS", L"Школа")).at(0);
    std::wstring titles;
    for (const ObjectField& field : town.project.GetObjectFields(school.GetLayerCode(), school.GetObjectId()))
        titles += field.title + L';';
    EXPECT_EQ(titles, L"Название;Адрес;Назначение;Этажей;");
}

TEST_F(SampleMap, AStreetShowsOnlyWhileSelected) {
    IJQMapLayer& streets = town.Layer("UMLRULIC");
    town.project.SetLabelsShown(false);
    town.Layer("UMLRROAD").SetVisible(false, false);
    const auto middle = [&] { return town.Draw(PlaceOf(streets), 8000).At(kSize.cx / 2, kSize.cy / 2); };
    const GeoObject& street = *town.ObjectsOf(streets).at(0);
    EXPECT_NE(middle(), FillOf(*town.project.GetLayerById(street.GetLayerCode())));
    town.project.GetSelectionSet().GetLayerSelection(nullptr)->Add(streets.GetId(), street.GetObjectId());
    EXPECT_EQ(middle(), COLORREF(town.project.GetParam(kParamSelectionColour)));
}

TEST_F(SampleMap, HoldsEveryObjectThatTheDirectoryNames) {
    const auto expectObject = [&](std::string_view table, std::int64_t oid, std::string_view user) {
        EXPECT_TRUE(town.project.GetDatabase().FindTable(table)->GetShape(oid)) << user << ": " << table << ' ' << oid;
    };
    const auto dump = Testing::SampleTownDump();
    const std::pair<const char*, const char*> kTables[] = {
        {"city", "UMLRCITY"},      {"district", "UMLRADM0"},     {"larial", "UMLRLREG"},
        {"territory", "UMLRPLCS"}, {"address_elem", "UMLRHOUS"}, {"bld_info", "UMLRHOUS"},
        {"sight", "UMLRPOIS"},     {"jdstan", "UMLRJDST"},       {"route_edge", "UMLRROAD"}};
    for (const auto& [name, layer] : kTables) {
        const auto table = VeskData::read_dumped_table(dump, name);
        EXPECT_GT(table.row_count(), 0u) << name;
        for (std::uint32_t row = 1; row <= table.row_count(); ++row)
            if (const auto oid = table.number(row, "map_oid"))
                expectObject(layer, oid, name);
    }
    const std::pair<const char*, const char*> kIndexes[] = {{"map_to_street", "UMLRULIC"},
                                                            {"map_to_org", "UMLRHOUS"},
                                                            {"logo_to_fil", "LOGO"},
                                                            {"logoar_to_fil", "LOGOALLR"}};
    for (const auto& [name, layer] : kIndexes) {
        const auto index = VeskData::read_dumped_index(dump, name);
        for (const auto& [oid, rows] : index.lists())
            expectObject(layer, oid, name);
    }
    const auto layers = VeskData::read_dumped_table(dump, "map_layer");
    for (const char* name : {"ctr_st_stop", "ctr_segment"}) {
        const auto table = VeskData::read_dumped_table(dump, name);
        for (std::uint32_t row = 1; row <= table.row_count(); ++row)
            expectObject(WideToUtf8(layers.text(table.number(row, "layer"), "code")), table.number(row, "oid"), name);
    }
}

/// The share falls as the city grows; the middle size keeps the test quick.
TEST(SampleCityMap, OneStreetReadsLittleOfTheFile) {
    const std::string bytes = MapPartOf(Testing::BuildPath("cities/city.jqdat"));
    const tagGeoPoint centre = ObjectRepresentativePoint(*Map(bytes).Layer("UMLRCITY").GetObject(1));
    Map city(bytes);
    city.Draw(centre, 2000);
    EXPECT_LT(city.bytesRead, bytes.size() / 4);
    RecordProperty("share", std::to_string(city.bytesRead) + " of " + std::to_string(bytes.size()));
}

/// Most of a map's bytes are shapes, so two rounds in three hit only the description or only the symbols.
std::string DamagedMap(std::string bytes, jqcmp::JQDatabase& sound, unsigned seed) {
    if (seed % 3 == 0)
        return Testing::Damaged(std::move(bytes), seed);
    const auto data = *sound.ReadEntry(seed % 3 == 1 ? ProjectSchema::kGraphLibEntry : ProjectSchema::kProjectEntry);
    const std::string entry(data.begin(), data.end());
    const std::string damaged = Testing::Damaged(entry, seed);
    return bytes.replace(bytes.find(entry), damaged.size(), damaged);
}

TEST_F(SampleMap, DamageGivesAnErrorOrAPicture) {
    constexpr int kScales[] = {1400, 3000, 7000, 12000, 40000};
    const tagGeoPoint places[] = {PlaceOf(town.Layer("UMLRCITY")), PlaceOf(town.Layer("UMLRJDST")),
                                  PlaceOf(town.Layer("UMLRPOIS")), PlaceOf(town.Layer("TREES"))};
    unsigned pictures = 0;
    const unsigned rounds = Testing::DamageRounds(60);
    for (unsigned seed = 0; seed < rounds; ++seed) {
        try {
            Map map(DamagedMap(bytes, town.project.GetDatabase(), seed));
            MapPicture picture(map.project, {240, 180});
            const tagGeoPoint place = places[seed % std::size(places)];
            picture.Show(place, kScales[seed % std::size(kScales)]);
            picture.Draw(seed % 7 == 0);
            if (FoundObject found; IdentifyAtPoint(map.project, picture.GetDevice(), place, 300, {&found, 1}) > 0)
                map.project.GetObjectFields(found.layerId, found.objectId);
            ++pictures;
        } catch (const std::runtime_error&) {
            // The other good outcome.
        }
    }
    EXPECT_GT(pictures, rounds / 10);
    EXPECT_LT(pictures, rounds);
}

} // namespace
} // namespace Probe
