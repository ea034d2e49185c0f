#include "update/packages/PackageDependencyResolver.h"

#include "core/text/Conversion.h"

#include <gtest/gtest.h>

namespace {

using namespace UpdateServerLib::V3;
using Names = PackageDependencyResolver::Names;
using Lines = std::vector<std::string>;

/// A line is a full name and then words: "=b-1" and ">b-1" require, "^b-1" requires forward, "+b-1" is a feature and
/// "#z" the title, which is otherwise the full name.
PackageDependencyResolver::SharedPackages Packages(const Lines& lines) {
    PackageMap packages;
    for (const std::string& line : lines) {
        std::istringstream words(line);
        PackageInfo package;
        words >> package.fullName;
        package.parsedName = ParsePackageFullName(package.fullName);
        package.title = AnsiToWide(package.fullName);
        for (std::string word; words >> word;) {
            const std::wstring text = AnsiToWide(word.substr(1));
            if (word[0] == '#')
                package.title = text;
            else if (word[0] == '+')
                package.features.push_back(text);
            else
                package.requirements.push_back({text, word[0] == '=' ? L"eq" : L"gteq", word[0] == '^'});
        }
        packages[package.parsedName.name] = package;
    }
    return std::make_shared<const PackageMap>(packages);
}

class PackageDependencyResolverTest : public testing::Test {
protected:
    Names Change(const std::string& fullName, bool select) {
        Names changed;
        m_resolver.ChangeSelection(changed, fullName, select, true);
        return changed;
    }

    std::string Missing(const std::string& fullName) const {
        return WideToAnsi(m_resolver.FindMissing(fullName).value_or(PackageRequirement()).fullName);
    }

    /// The install order with the locked packages in brackets.
    std::string State() const {
        std::string text;
        for (const std::string& name : m_resolver.GetSelectedInInstallOrder())
            text += (text.empty() ? "" : " ") + (m_resolver.IsLocked(name) ? '[' + name + ']' : name);
        return text;
    }

    PackageDependencyResolver m_resolver;
};

TEST_F(PackageDependencyResolverTest, SelectingAPackageBringsWhatItNeeds) {
    const struct {
        Lines offered, installed, updates;
        std::string state, missing = "";
    } cases[] = {{{"a-1 >b-1", "b-2 =c-1", "c-1", "d-1"}, {}, {}, "[c-1] [b-2] a-1"},
                 {{"a-1 >b-1"}, {"b-1"}, {"b-2"}, "a-1"},
                 {{"a-1 >b-1.10"}, {"b-1.9"}, {"b-1.10"}, "[b-1.10] a-1"},
                 {{"a-1 =b-1", "b-2"}, {}, {}, "", "b-1"},
                 {{"a-1 >f-1", "y-1 +f-1", "z-1 +f-1"}, {"b-1"}, {"b-2 +f-1"}, "[y-1] a-1"},
                 {{"a-1 >f-1", "y-1 +f-1 >gone-1", "z-1 +f-2"}, {}, {}, "[z-1] a-1"},
                 {{"a-1 ^b-2 ^gone-1", "b-2"}, {}, {}, "a-1"},
                 {{"a-1 ^b-2 ^c-1 ^f-1"}, {"b-1", "c-1", "d-1"}, {"b-2", "c-2", "d-2 +f-1"}, "[b-2] [d-2] a-1"},
                 {{"a-1 >b-1", "b-1 >a-1"}, {}, {}, "[b-1] [a-1]"},
                 {{"a-1 >b-1", "b-1 >c-1", "c-1 >b-1"}, {}, {}, "[c-1] [b-1] a-1"},
                 // c is satisfiable only while b is taken to be, and b then fails.
                 {{"a-1 >f-1 >c-1", "b-1 +f-1 >c-1 >gone-1", "c-1 >b-1", "d-1 +f-1"}, {}, {}, "", "gone-1"},
                 {{"a-1 >b-2"}, {"b-1"}, {"b-2 >c-1"}, "", "c-1"},
                 // b is a lost city.
                 {{"b-1"}, {"a-0", "b-1"}, {"a-1 >b-1"}, "a-1"},
                 {{"a-1 >b-1", "b-1"}, {"b-1"}, {}, "[b-1] a-1"}};
    for (const auto& [offered, installed, updates, state, missing] : cases) {
        m_resolver.ReloadLists(nullptr, nullptr, nullptr);
        m_resolver.ReloadLists(Packages(updates), Packages(installed), Packages(offered));
        Change("a-1", true);
        EXPECT_EQ(State(), state) << offered.front();
        EXPECT_EQ(Missing("a-1"), missing) << offered.front();
    }
}

TEST_F(PackageDependencyResolverTest, ANeededPackageIsLockedUntilNothingNeedsIt) {
    m_resolver.ReloadLists(nullptr, nullptr, Packages({"a-1 >b-1", "b-1"}));
    EXPECT_EQ(Change("a-1", true), (Names{"a-1", "b-1"}));
    EXPECT_EQ(Change("a-1", true), Names());
    EXPECT_EQ(Change("b-1", false), Names());
    EXPECT_EQ(Change("unknown-1", true), Names());

    EXPECT_EQ(Change("a-1", false), (Names{"a-1", "b-1"}));
    EXPECT_EQ(State(), "b-1");

    m_resolver.ReloadLists(nullptr, nullptr, Packages({"b-2"}));
    EXPECT_EQ(State(), "");
}

TEST_F(PackageDependencyResolverTest, ManyAreInstalledByTitleAfterWhatTheyNeed) {
    const Lines offered = {"a-1 #3", "b-1 #1 >d-1", "c-1 #2", "d-1 #4", "e-1 >gone-1"};
    m_resolver.ReloadLists(nullptr, nullptr, Packages(offered));

    Names changed;
    m_resolver.ChangeSelectionMany(changed, {"a-1", "b-1", "c-1", "e-1"}, true);
    EXPECT_EQ(changed, (Names{"a-1", "b-1", "c-1", "d-1"}));
    EXPECT_EQ(State(), "[d-1] b-1 c-1 a-1");
    m_resolver.ChangeSelectionMany(changed, {"b-1", "d-1"}, false);
    EXPECT_EQ(State(), "c-1 a-1");
    m_resolver.ChangeSelectionMany(changed, {"a-1", "b-1", "c-1", "d-1"}, false);
    EXPECT_EQ(State(), "");
}

} // namespace
