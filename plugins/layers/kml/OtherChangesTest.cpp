#include "plugins/layers/kml/OtherChanges.h"

#include "platform/text/CodePages.h"
#include "plugins/layers/kml/SeveralShapes.h"
#include "plugins/layers/kml/TKMLDraft.h"
#include "plugins/layers/kml/TKMLParser.h"
#include "plugins/layers/kml/Uids.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

#include <ctime>
#include <map>
#include <random>
#include <regex>
#include <set>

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
        {"AB", "A1B", "ABA'1C", L"A1BC"}, // an older version had our change without its uid
        {"f(AA')g", "f(A)g", "f(AA')gB", L"f(A)gB"},
        {"f(A)g", "f(A)gB", "fg(A)", L"fg(A)B"}, // moved there
        {"", "f(A)", "f'(B)", L"f(AB)"},
        {"", "f(A)", "f'(B)f*(C)", L"f(AB)f(C)"},    // there are two of the name there
        {"f(A)", "f(AC)", "f'(AB)", L"f(ACB)"},      // as the other view calls the folder that both have made
        {"f(A)g", "g(f(A))", "f(AB)g", L"g(f(AB))"}, // moved here
        {"f(A)g", "f(AB)g", "g(f(A))", L"g(f(AB))"}, // there
        {"f(A)g", "fg(A)", "f(A1)g", L"fg(A1)"},
        {"f(A)g", "f(A1)g", "fg(A)", L"fg(A1)"},
        {"f(A)g", "fg(A)", "f(A)", L"fg(A)"}, // into a deleted folder
        {"f(A)g", "f(A)", "fg(A)", L"fg(A)"},
        {"f(A)gh", "fg(A)h", "fgh(A)", L"fg(A)h"},
        {"fg", "g(f)", "f(g)", L"g(f)"}, // into each other
        {"f(AB)", "", "f(ABC)", L"f(C)"},
        {"", "fg(A1B)", "f(A)g(C)", L"f(A)g(A1BC)"}, // an old copy, perhaps
        // What an older version had written has another uid in each view.
        {"", "A1A'", "AA'1", L"A1A"},
        {"A", "AA'1", "A1", L"A1"},
    };
    for (const auto& [former, own, present, merged] : cases) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, File(own));
        TakeUpChanges(document, File(former), File(present));
        EXPECT_EQ(NotationOf(document), merged) << former << " - " << own << " - " << present;
    }
}

/// As one side has the shapes of a mark, by their names: those of one name are still one mark.
std::string FileOfShapes(std::string_view names) {
    const std::string text = "<description>" + std::string(100'000, 'x') + "</description>";
    std::string kml;
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (names[i] == '-')
            continue;
        const std::string uid = Platform::ToUtf8(UidText(UidOfShape(0x1000, i)));
        kml += "<Placemark uid='" + uid + "'>" + text + "<name>" + names[i] + "</name><MultiGeometry>";
        for (--i; i + 1 < names.size() && names[i + 1] == kml[kml.rfind("</name>") - 1]; ++i)
            kml += "<Point><coordinates>" + std::to_string(i + 1) + ",2</coordinates></Point>";
        kml += "</MultiGeometry></Placemark>";
    }
    return "<kml><Document>" + kml + "</Document></kml>";
}

TEST(TakeUpChanges, KeepsTheShapesOfAMarkApart) {
    const struct {
        const char *former, *own, *present;
        const wchar_t* merged;
    } cases[] = {{"AAAA", "AAAA", "AAAA", L"A4"},
                 {"AAAA", "BAAA", "AAAC", L"B1A2C1"},
                 {"AAAA", "A-AA", "AAAC", L"A1A1C1"},
                 {"AAAA", "AAAA", "-AAA", L"A3"},
                 {"AAAA", "BAAA", "CAAA", L"B1A3C1"}};
    for (const auto& [former, own, present, merged] : cases) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, FileOfShapes(own));
        TakeUpChanges(document, FileOfShapes(former), FileOfShapes(present));
        std::wstring notation;
        for (const auto& feature : document.features) {
            auto* const shape = dynamic_cast<const TKMLPlaceMark&>(*feature).geometry.get();
            const auto* const several = dynamic_cast<const TKMLMultiGeometry*>(shape);
            notation += feature->name + std::to_wstring(several ? several->geometries.size() : 1);
        }
        EXPECT_EQ(notation, merged) << former << " - " << own << " - " << present;
    }
}

TEST(TakeUpChanges, AFolderWithoutUidComesOnlyWithWhatIsNew) {
    for (const auto& [present, merged] :
         {std::pair("gf(A)", L"g(f(A))"), {"gf(AB)", L"g(f(AB))"}, {"gf(B)", L"g(f(A))f(B)"}, {"gh", L"g(f(A))h"}}) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, File("g(f(A))"));
        TakeUpChanges(document, "", std::regex_replace(File(present), std::regex(" uid=\"[^\"]*\""), ""));
        EXPECT_EQ(NotationOf(document), merged);
    }
}

TEST(TakeUpChanges, JoinsThePartsThatEachSideHasChanged) {
    const auto file = [](const std::string& tag, const std::string& parts) {
        const std::string names[] = {"name", "description", "address", "phoneNumber"};
        std::string kml = "<kml><Document><" + tag + " uid='1'>";
        for (std::size_t i = 0; i < std::size(names); ++i)
            kml += "<" + names[i] + ">" + parts[i] + ", b, c, d</" + names[i] + ">";
        return kml + "</" + tag + "></Document></kml>";
    };
    for (const std::string tag : {"Placemark", "Folder"})
        for (const auto& [own, present, joined] : {std::tuple("1000", "0200", "1200"),
                                                   {"1000", "0230", "1230"},
                                                   {"0230", "1000", "1230"},
                                                   {"0001", "2000", "2001"},
                                                   {"2100", "2031", "2131"},
                                                   {"0000", "1234", "1234"}}) {
            const TKMLDraft draft{ReadLayers(file(tag, own))};
            TakeUpChanges(*draft.root->FirstDocument(), file(tag, "0000"), file(tag, present));
            const TKMLDraft expected{ReadLayers(file(tag, joined))};
            EXPECT_EQ(draft.FileContent().Bytes(), expected.FileContent().Bytes()) << own << ' ' << present;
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

TEST(TakeUpChanges, KeepsWhatHasComeBackFromTheOtherPart) {
    const std::string mark = "<Placemark uid='2'><name>A</name></Placemark>";
    const auto folder = [](const std::string& uid, const std::string& content) {
        return "<kml><Document><Folder uid='" + uid + "'><name>f</name>" + content + "</Folder></Document></kml>";
    };
    const std::string movedMark = folder("1", "<Placemark uid='2.2'><name>A</name></Placemark>");
    for (const auto& [own, present] : {std::pair(folder("1", ""), movedMark),
                                       {movedMark, folder("1", "")},
                                       {File(""), folder("1.2", mark)},
                                       {folder("1.2", mark), File("")}}) {
        TKMLParser parser;
        TKMLDocument& document = Read(parser, own);
        TakeUpChanges(document, folder("1", mark), present); // the former text still had a copy of it
        EXPECT_EQ(NotationOf(document), L"f(A)") << own;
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

TEST(TakeUpChanges, JoinsWhatLiesInAGroupUnlessItIsReadAgain) {
    for (const auto& [mode, merged] : {std::pair("", L"a(ABC)"), {"<refreshMode>onInterval</refreshMode>", L"a(AB)"}}) {
        const auto file = [&, mode = mode](std::string_view content) {
            return "<kml><Document><Folder uid='1'><name>a</name><refresh><Link><href>http://a/</href>" +
                   std::string(mode) + "</Link></refresh>" + FeaturesOf(content) + "</Folder></Document></kml>";
        };
        TKMLParser parser;
        TKMLDocument& document = Read(parser, file("AB"));
        TakeUpChanges(document, file("A"), file("AC"));
        EXPECT_EQ(NotationOf(document), merged);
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

// Windows that work on one file at the same time. A mark's text is a number, another one after each change; a folder
// keeps its own, which is negative.

struct Thing {
    int text = 0, folder = 0, look = 0;
    auto operator<=>(const Thing&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Thing& thing) {
        return out << thing.text << " in " << thing.folder << " with " << thing.look;
    }
};
/// By their uids.
using Things = std::map<std::wstring, Thing>;

void Collect(const TKMLContainer& container, int folder, Things& things) {
    for (const auto& feature : container.features) {
        const int text = std::stoi(feature->name);
        things[feature->uid] = {text, folder, std::stoi(feature->description)};
        if (const auto* inner = dynamic_cast<const TKMLContainer*>(feature.get()))
            Collect(*inner, text, things);
    }
}

Things ThingsIn(const std::string& file) {
    Things things;
    const auto root = ReadLayers(file);
    GiveUids(*root->FirstDocument());
    Collect(*root->FirstDocument(), 0, things);
    return things;
}

void Describe(const Things& things, int folder, bool hasUids, TKMLContainer& container) {
    for (const auto& [uid, thing] : things) {
        if (thing.folder != folder)
            continue;
        TKMLFeature& feature =
            thing.text < 0 ? static_cast<TKMLFeature&>(container.AddFolder()) : container.AddPlacemark();
        feature.uid = hasUids ? uid : L"";
        feature.name = std::to_wstring(thing.text);
        feature.description = std::to_wstring(thing.look);
        if (thing.text < 0)
            Describe(things, thing.text, hasUids, static_cast<TKMLContainer&>(feature));
    }
}

std::string FileOf(const Things& things, bool hasUids) {
    TKMLDraft draft{std::make_shared<TKMLRoot>()};
    Describe(things, 0, hasUids, draft.root->AddDocument());
    return draft.FileContent().Bytes();
}

class User {
public:
    explicit User(unsigned seed) : m_random(seed) {}

    int Any(int count) { return static_cast<int>(m_random() % count); }

    void Change(Things& things, bool hasUids) {
        const auto thing = things.empty() ? things.end() : std::next(things.begin(), Any(std::ssize(things)));
        const int kind = thing == things.end() ? 0 : Any(6), folder = AnyFolder(things);
        if (kind < 2)
            things[UidText(m_random() | 1ULL << 40)] = {Any(3) ? ++m_last : -++m_last, folder, 0};
        else if (kind == 2)
            Delete(things, thing->second.text);
        else if (kind < 5 && (thing->second.text > 0 || hasUids)) // else a folder can't be told once it has moved
            (thing->second.text < 0 ? thing->second.look : thing->second.text) = ++m_last;
        else if (!IsIn(things, folder, thing->second.text))
            thing->second.folder = folder;
    }

private:
    int AnyFolder(const Things& things) {
        std::vector<int> folders{0};
        for (const auto& [uid, thing] : things)
            if (thing.text < 0)
                folders.push_back(thing.text);
        return folders[Any(std::ssize(folders))];
    }

    static bool IsIn(const Things& things, int inner, int outer) {
        const auto isInner = [&](const auto& entry) { return entry.second.text == inner; };
        return inner == outer ||
               (inner != 0 && IsIn(things, std::ranges::find_if(things, isInner)->second.folder, outer));
    }

    static void Delete(Things& things, int text) {
        const Things before = things;
        std::erase_if(things, [&](const auto& entry) { return IsIn(before, entry.second.text, text); });
    }

    std::mt19937_64 m_random;
    int m_last = 0;
};

/// What has to be in the file.
class Expected {
public:
    void Save(const Things& before, const Things& now, bool hasUids) {
        for (const auto& [uid, thing] : now)
            if (const auto former = before.find(uid); former == before.end())
                Put(thing, now);
            else if (former->second != thing)
                Change(former->second, thing, now, hasUids);
        std::vector<int> folders;
        for (const auto& [uid, thing] : before)
            if (const auto there = m_things.find(thing.text);
                !now.contains(uid) && there != m_things.end() && there->second == thing) {
                if (thing.text < 0)
                    folders.push_back(thing.text);
                else
                    m_things.erase(there);
            }
        while (std::erase_if(folders, [&](int folder) { return IsEmpty(folder) && m_things.erase(folder); }) > 0) {
        }
    }

    std::vector<Thing> All() const {
        std::vector<Thing> all;
        for (const auto& [text, thing] : m_things)
            all.push_back(thing);
        return all;
    }

    /// Two windows may have moved two folders into each other: then any place is right.
    void TakeFolders(const std::vector<Thing>& all) {
        const auto isInCircle = [&](int folder) {
            int depth = 0;
            for (; folder != 0 && depth <= std::ssize(m_things); ++depth)
                folder = m_things[folder].folder;
            return folder != 0;
        };
        if (std::ranges::any_of(All(), isInCircle, &Thing::text))
            for (const Thing& thing : all)
                m_things[thing.text].folder = thing.folder;
    }

private:
    void Put(const Thing& thing, const Things& now) {
        m_things[thing.text] = thing;
        for (const auto& [uid, folder] : now)
            if (folder.text == thing.folder && !m_things.contains(folder.text))
                Put(folder, now);
    }

    void Change(const Thing& former, const Thing& thing, const Things& now, bool hasUids) {
        int latest = former.text;
        while (!m_things.contains(latest) && m_changes.contains(latest))
            latest = m_changes[latest];
        const auto there = m_things.find(latest);
        const bool isThere = there != m_things.end(), isFirst = !isThere || latest == former.text;
        Thing changed = isThere ? there->second : thing;
        if (thing.folder != former.folder)
            changed.folder = thing.folder;
        if (thing.look != former.look)
            changed.look = thing.look;
        if (thing.text != former.text)
            changed.text = thing.text;
        if (isThere && (isFirst || thing.text == former.text))
            m_things.erase(there);
        if (isFirst && thing.text != former.text && hasUids)
            m_changes[latest] = thing.text;
        Put(changed, now);
    }

    bool IsEmpty(int folder) const {
        return std::ranges::none_of(m_things, [&](const auto& entry) { return entry.second.folder == folder; });
    }

    std::map<int, Thing> m_things;
    /// Texts that have replaced others.
    std::map<int, int> m_changes;
};

std::vector<Thing> Sorted(const Things& things) {
    std::vector<Thing> all;
    for (const auto& [uid, thing] : things)
        all.push_back(thing);
    std::ranges::sort(all);
    return all;
}

TEST(TakeUpChanges, KeepsWhatManyWindowsDo) {
    struct Window {
        Things things, saved;
        std::string former;
    };
    for (unsigned seed = 0; seed < 200; ++seed) {
        User user(seed);
        Expected expected;
        std::string file = FileOf({}, true);
        Window windows[3];
        for (Window& window : windows)
            window.former = file;
        for (int saves = 0; saves < 30; ++saves) {
            const bool isOlderThere = seed % 2 != 0;
            const int number = user.Any(isOlderThere ? 2 : 3);
            const bool hasUids = number > 0 || !isOlderThere;
            Window& window = windows[number];
            if (number == 0) // it has just been opened
                window = {ThingsIn(file), ThingsIn(file), file};
            for (int changes = user.Any(4); changes >= 0; --changes)
                user.Change(window.things, hasUids);
            expected.Save(window.saved, window.things, hasUids);

            const std::string own = FileOf(window.things, hasUids);
            const TKMLDraft joined{ReadLayers(own)};
            if (window.former != file)
                TakeUpChanges(*joined.root->FirstDocument(), window.former, file);
            file = window.former == file ? own : joined.FileContent().Bytes();
            window.former = own;
            window.saved = window.things;

            const std::vector<Thing> all = Sorted(ThingsIn(file));
            expected.TakeFolders(all);
            ASSERT_EQ(all, expected.All()) << seed << ", " << saves;
        }
    }
}

TEST(TakeUpChanges, KeepsAllWhenNobodyKnowsWhoIsNewer) {
    for (unsigned seed = 0; seed < 300; ++seed) {
        User user(seed);
        const auto change = [&](Things things) {
            for (int changes = user.Any(20); changes >= 0; --changes)
                user.Change(things, true);
            return things;
        };
        const bool hasUids = seed % 2 == 0; // without one, a folder that has been moved is a new one
        const auto isWanted = [&](const Thing& thing) { return hasUids || thing.text > 0; };
        const Things common = change({}), own = change(common), present = change(common);
        std::set<int> texts;
        for (const Things* things : {&own, &present})
            for (const auto& [uid, thing] : *things)
                if (isWanted(thing))
                    texts.insert(thing.text);

        const auto joined = ReadLayers(FileOf(own, true));
        TakeUpChanges(*joined->FirstDocument(), "", FileOf(present, hasUids));
        std::vector<int> all;
        for (const auto& [uid, thing] : ThingsIn(TKMLDraft{joined}.FileContent().Bytes()))
            if (isWanted(thing))
                all.push_back(thing.text);
        EXPECT_THAT(all, testing::UnorderedElementsAreArray(texts)) << seed;
    }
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
