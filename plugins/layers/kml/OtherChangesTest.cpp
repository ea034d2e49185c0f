#include "plugins/layers/kml/OtherChanges.h"

#include "platform/text/CodePages.h"
#include "plugins/layers/kml/TKMLParser.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

#include <ctime>

using namespace LumoLayer;

namespace {

// Features are written as "a1(bC)D2": folders in small and points in capital letters, each with its description, which
// is a digit, and its content. An object that has a twin of the same name is written with a mark: "A", "A'" and "A*".

std::string HexOf(std::string_view text) {
    std::string digits;
    for (const char unit : text)
        digits += "0123456789abcdef"[unit >> 4], digits += "0123456789abcdef"[unit & 15];
    return digits;
}

std::string FeaturesOf(std::string_view& notation) {
    std::string kml;
    while (!notation.empty() && notation.front() != ')') {
        const std::string name(notation.substr(0, 1));
        const std::string tag = std::isupper(name.front()) ? "Placemark" : "Folder";
        notation.remove_prefix(1);
        char uid[] = {name.front(), '0', 0};
        if (notation.starts_with('\'') || notation.starts_with('*')) {
            uid[1] = notation.front();
            notation.remove_prefix(1);
        }
        kml += "<" + tag + " uid=\"" + HexOf(uid) + "\"><name>" + name + "</name>";
        if (!notation.empty() && std::isdigit(notation.front())) {
            kml += "<description>" + std::string(notation.substr(0, 1)) + "</description>";
            notation.remove_prefix(1);
        }
        if (notation.starts_with('(')) {
            notation.remove_prefix(1);
            kml += FeaturesOf(notation);
            notation.remove_prefix(1);
        }
        kml += "</" + tag + ">";
    }
    return kml;
}

std::string File(std::string_view notation) {
    return "<kml><Document>" + FeaturesOf(notation) + "</Document></kml>";
}

std::wstring NotationOf(const TKMLContainer& container) {
    std::wstring notation;
    for (const auto& feature : container.features) {
        notation += feature->name + feature->description;
        if (const auto* folder = dynamic_cast<TKMLContainer*>(feature.get()); folder && !folder->features.empty())
            notation += L'(' + NotationOf(*folder) + L')';
    }
    return notation;
}

TKMLDocument& Read(TKMLParser& parser, const std::string& kml) {
    const auto path = Testing::WriteScratchFile("own.kml", kml);
    if (!parser.Load(Platform::FromUtf8(path.string())) || !parser.Parse())
        throw std::runtime_error("no KML");
    return dynamic_cast<TKMLDocument&>(*parser.Root()->objects.front());
}

TEST(TakeUpChanges, KeepsTheWorkOfBothSides) {
    const struct {
        const char *former, *own, *present;
        const wchar_t* merged;
    } cases[] = {
        {"", "a", "b", L"ab"},
        {"ab", "ab", "ab", L"ab"},
        {"ab", "abc", "abd", L"abcd"},
        {"abc", "ac", "ab", L"a"},
        {"abc", "abc", "a1bc", L"a1bc"},  // changed there
        {"abc", "a1bc", "abc", L"a1bc"},  // changed here
        {"abc", "a1bc", "a1bc", L"a1bc"}, // the same way in both
        {"abc", "a1bc", "bc", L"a1bc"},   // deleted there
        {"abc", "bc", "a1bc", L"bca1"},   // deleted here
        {"AB", "A1B", "A2B", L"A1BA2"},   // differently
        {"f(AB)", "f(AC)", "f(AB1D)", L"f(ACB1D)"},
        {"f(A)", "f(A)", "f(AB)", L"f(AB)"},
        {"", "f(AB)", "f(AC)", L"f(ABC)"}, // made on both sides
        {"f(g(A))", "f(g(AB))", "f(g(AC)h)", L"f(g(ABC)h)"},
        {"f", "f1", "F", L"f1F"},
        {"AA'A*B", "AA*B", "AA'A*B1", L"AAB1"}, // one of three that look alike was deleted here
        {"AA'A*B", "AA'A*B1", "AA*B", L"AAB1"}, // there
        {"AA'", "A1A'", "AA'1", L"A1A1"},
        {"f(AA')g", "f(A)g", "f(AA')gB", L"f(A)gB"},
        {"f(A)g", "f(A)gB", "fg(A)", L"fg(A)B"}, // moved there
        {"", "f(A)", "f'(B)", L"f(AB)"},
        {"", "f(A)", "f'(B)f*(C)", L"f(AB)f(C)"}, // there are two of the name there
        {"f(A)", "f(AC)", "f'(AB)", L"f(ACB)"},   // as the other view calls the folder that both have made
    };
    for (const auto& [former, own, present, merged] : cases) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, File(own));
        TakeUpChanges(document, File(former), File(present));
        EXPECT_EQ(NotationOf(document), merged) << former << " - " << own << " - " << present;
    }
}

TEST(TakeUpChanges, RenamesAFolderThatHasNewContent) {
    const auto folder = [](const std::string& name, const std::string& content) {
        return "<kml><Document><Folder uid='1'><name>" + name + "</name>" + content + "</Folder></Document></kml>";
    };
    const std::string before = "<Placemark uid='2'><name>A</name></Placemark>",
                      after = before + "<Placemark uid='3'><name>B</name></Placemark>";
    for (const auto& [own, present] :
         {std::pair(folder("a", after), folder("b", before)), {folder("b", before), folder("a", after)}}) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, own);
        TakeUpChanges(document, folder("a", before), present);
        EXPECT_EQ(NotationOf(document), L"b(AB)");
    }
}

TEST(TakeUpChanges, DeletesAGroupThatHasBeenReadAnew) {
    const auto file = [](const std::string& mode, const std::string& content) {
        return "<kml><Document><Folder uid='1'><name>a</name><refresh><Link><href>http://a/</href>" + mode +
               "</Link></refresh>" + content + "</Folder></Document></kml>";
    };
    const std::string before = file("", "<Placemark uid='2'><name>A</name></Placemark>"),
                      after =
                          file("<refreshMode>onChange</refreshMode>", "<Placemark uid='3'><name>B</name></Placemark>");
    for (const auto& [own, present] : {std::pair(after, File("")), {File(""), after}}) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, own);
        TakeUpChanges(document, before, present);
        EXPECT_EQ(NotationOf(document), L"");
    }
}

TEST(TakeUpChanges, LosesNothingToABadFile) {
    for (const char* bad : {"", "<kml><Document><Folder>", "<html/>", "<kml>text<Document/></kml>"}) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, File("ab"));
        EXPECT_FALSE(TakeUpChanges(document, File("a"), bad));
        EXPECT_EQ(NotationOf(document), L"ab") << bad;
        TakeUpChanges(document, bad, File("c"));
        EXPECT_EQ(NotationOf(document), L"abc") << bad;
    }
}

TEST(TakeUpChanges, BringsLooksAlong) {
    const auto file = [](const std::string& name, const std::string& colour) {
        return "<kml><Document><Style id=\"S0\"><LineStyle><color>" + colour +
               "</color></LineStyle></Style><Placemark><name>" + name +
               "</name><styleUrl>#S0</styleUrl></Placemark></Document></kml>";
    };
    TKMLParser parser;
    TKMLDocument& document = Read(parser, file("a", "red"));
    TakeUpChanges(document, file("a", "red"), file("a", "green"));
    ASSERT_EQ(document.features.size(), 1);
    const auto* style = dynamic_cast<TKMLStyle*>(parser.FindStyle(document.features[0]->styleUrl, &document));
    ASSERT_TRUE(style);
    EXPECT_EQ(style->LineStyle->color, L"green");
    EXPECT_EQ(document.styles.size(), 2);

    // Each save meets the last one's work again, and styles must not pile up.
    TakeUpChanges(document, file("a", "red"), file("b", "red"));
    TakeUpChanges(document, file("a", "red"), file("a", "red"));
    EXPECT_EQ(document.styles.size(), 3);
}

TEST(TakeUpChanges, TakesLittleLongerThanReadingTheFiles) {
    constexpr int kMany = 10'000;
    for (const std::string tag : {"Placemark", "Folder"}) {
        const auto file = [&](int first, int last) {
            std::string text = "<kml><Document>";
            for (int i = first * kMany; i < last * kMany; ++i) {
                const std::string name = std::to_string(i + 1);
                text += "<" + tag + " uid=\"" + name + "\"><name>" + name + "</name></" + tag + ">";
            }
            return text + "</Document></kml>";
        };
        const std::string former = file(1, 3), present = file(2, 4);
        const std::clock_t start = std::clock();
        const auto own = ReadLayers(file(0, 2));
        const std::clock_t read = std::clock();
        EXPECT_TRUE(TakeUpChanges(*own->FirstDocument(), former, present));
        EXPECT_LT(std::clock() - read, 20 * (read - start)) << tag;
        EXPECT_EQ(own->FirstDocument()->features.size(), 2 * kMany);
    }
}

} // namespace
