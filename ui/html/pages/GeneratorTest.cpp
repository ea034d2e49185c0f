#include "core/Exceptions.h"
#include "testing/Damage.h"
#include "ui/html/pages/Hosts.h"

#include <gmock/gmock.h>

using namespace HtmlGen;

namespace {

std::string FieldOf(const std::string& element, const std::string& field) {
    if (field == "Failing")
        throw std::runtime_error("no such field");
    return field == "Name" ? element : "";
}

class GeneratorTest : public testing::Test {
protected:
    std::wstring Generate(const std::string& text) { return Generator(&all).Generate(text); }

    SimpleArrayHost<std::string> firms{"City.Firms", {"Альфа", "Бета", "Гамма"}, FieldOf};
    std::vector<std::string> nothing;
    SimpleRangeHost<std::vector<std::string>::iterator> empty{"Empty", nothing.begin(), nothing.end(), FieldOf};
    SimpleValueHost unknown{"Title", ""};
    SimpleValueHost title{"Title", "a<b"};
    ComplexHost all{&unknown, nullptr, &title, &firms, &empty};
};

TEST_F(GeneratorTest, ListsAnswerByDottedNames) {
    const std::pair<const char*, const char*> cases[] = {
        {"City", "City"},
        {"Cit", ""},
        {"City.Firms", "3"},
        {"City.FirmsX", ""},
        {"City.Firms.1", "1"},
        {"City.Firms.1.Name", "Бета"},
        {"City.Firms.3.Name", ""},
        {"City.Firms.-1.Name", ""},
        {"City.Firms.1x.Name", ""},
        {"City.Firms.1.Failing", ""},
        {"Empty", "0"},
    };
    for (const auto& [name, value] : cases)
        EXPECT_EQ(all.Value(name), value) << name;
    EXPECT_THAT(all.Children("City.Firms"), testing::ElementsAre("0", "1", "2"));
}

TEST_F(GeneratorTest, TemplatesPullTheirValues) {
    const std::pair<const char*, const wchar_t*> cases[] = {
        {"\xEF\xBB\xBF<?cs var:Title ?> <?cs escape:\"html\" ?><?cs var:Title ?><?cs /escape ?>|<?cs var:None ?>|",
         L"a<b a&lt;b||"},
        {"<?cs each:f = City.Firms ?><?cs name:f ?>=<?cs var:f ?><?cs var:f.Name ?><?cs if:!last(f) ?>,<?cs /if ?>"
         "<?cs /each ?>",
         L"0=0Альфа,1=1Бета,2=2Гамма"},
        {"<?cs var:City.Firms.2.Name ?><?cs var:City.Firms.9 ?><?cs each:f = City.Firms ?><?cs var:f ?><?cs /each ?>",
         L"Гамма9012"},
        {"<?cs var:#City.Firms + 1 ?> <?cs var:subcount(City.Firms) ?> <?cs var:City.Firms[1].Name ?>", L"4 3 Бета"},
        {"<?cs if:None != '' ?>a<?cs elif:Empty ?>b<?cs elif:Title ?>c<?cs /if ?><?cs each:e = Empty ?>d<?cs /each ?>",
         L"c"},
        {"<?cs def:show(f) ?><?cs var:f.Name ?><?cs /def ?><?cs call:show(City.Firms.1) ?>"
         "<?cs with:f = City.Firms.0 ?><?cs call:show(f) ?><?cs /with ?>",
         L"БетаАльфа"},
        {"<?cs var:City.Firms[0].Name + None ?>", L"Альфа"},
        {"<?cs set:Title = 'own' ?><?cs var:Title ?>", L"own"},
        {"a<?cs include:'other.html' ?><?cs linclude:'other.html' ?>b", L"ab"},
    };
    for (const auto& [text, page] : cases)
        EXPECT_NO_THROW(EXPECT_EQ(Generate(text), page)) << text;
}

TEST_F(GeneratorTest, ASyntaxErrorThrowsAndARenderingErrorGivesNothing) {
    EXPECT_THAT([&] { Generate("<?cs if:Title ?>"); }, testing::ThrowsMessage<Tesvil::exception>("clearsilver error"));
    EXPECT_EQ(Generate("text<?cs lvar:'<' + '?cs if:1 ?' + '>' ?>"), L"");
}

TEST_F(GeneratorTest, ATemplateThatRunsAwayIsStopped) {
    for (const std::string text : {
             "<?cs def:again() ?><?cs call:again() ?><?cs /def ?><?cs call:again() ?>",
             "<?cs def:twice(s) ?><?cs call:twice(s + s) ?><?cs /def ?><?cs call:twice('ab') ?>",
             "<?cs set:own = '<' + '?cs lvar:own ?' + '>' ?><?cs lvar:own ?>",
             "<?cs loop:i = 1, 2000000000 ?><?cs /loop ?>",
             "<?cs set:s = 'ab' ?><?cs loop:i = 1, 99 ?><?cs set:s = s + s ?><?cs /loop ?>",
         })
        EXPECT_EQ(Generate("page" + text), L"") << text;
    EXPECT_EQ(Generate("<?cs def:down(n) ?><?cs if:n > 0 ?>x<?cs call:down(n - 1) ?><?cs /if ?><?cs /def ?>"
                       "<?cs loop:i = 1, 500 ?><?cs call:down(50) ?><?cs /loop ?>"),
              std::wstring(25000, L'x'));
}

TEST_F(GeneratorTest, AValueThatBringsItselfInGivesNoPage) {
    const std::pair<const char*, const wchar_t*> cases[] = {
        {"<?cs var:1 + 1 ?>", L"a2"},
        {"<?cs evar:Self ?>", L""},
        {"<?cs evar:Self ?><?cs evar:Self ?>", L""},
        {"<?cs lvar:Self ?>", L""},
    };
    for (const auto& [value, page] : cases) {
        SimpleValueHost host("Self", value);
        EXPECT_EQ(Generator(&host).Generate("a<?cs evar:Self ?>"), page) << value;
    }
}

TEST_F(GeneratorTest, TemplatesIncludeOthersButNotThemselves) {
    const std::map<std::string, std::string> files{
        {"row.html", "<?cs def:row(f) ?>[<?cs var:f.Name ?>]<?cs /def ?>"},
        {"self.html", "a<?cs include:'self.html' ?>"},
        {"other.html", "<?cs include:'row.html' ?>x"},
    };
    IncludeHost include([&](const std::string& name) { return files.contains(name) ? files.at(name) : ""; });
    ComplexHost hosts(&include, &all);
    const std::pair<const char*, const wchar_t*> cases[] = {
        {"<?cs include:'row.html' ?><?cs call:row(City.Firms.1) ?>", L"[Бета]"},
        {"<?cs include:'other.html' ?><?cs call:row(City.Firms.0) ?>", L"x[Альфа]"},
        {"a<?cs include:'missing.html' ?>b", L"ab"},
        {"a<?cs include:'self.html' ?>", L""},
        {"a<?cs linclude:'self.html' ?>", L""},
    };
    for (const auto& [text, page] : cases)
        EXPECT_EQ(Generator(&hosts).Generate(text), page) << text;
}

TEST_F(GeneratorTest, DamagedTemplatesRenderOrThrow) {
    const std::string sound =
        "<?cs def:row(f) ?><td><?cs var:f.Name ?><?cs /def ?><?cs each:f = City.Firms ?>"
        "<?cs if:!last(f) && #f % 2 == 1 ?><?cs call:row(f) ?><?cs else ?><?cs name:f ?><?cs /if ?>"
        "<?cs /each ?><?cs set:n = City.Firms[0].Name + 'x' ?><?cs alt:n ?>none<?cs /alt ?>";
    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
        try {
            Generate(Testing::Damaged(sound, seed));
        } catch (const Tesvil::exception& error) {
            EXPECT_STREQ(error.what(), "clearsilver error");
        }
    }
}

TEST_F(GeneratorTest, AHostMayRenderOrThrow) {
    struct Nested : SimpleValueHost {
        using SimpleValueHost::SimpleValueHost;
        std::string Value(const std::string& name) override {
            if (name == "Bad")
                throw std::range_error("bad");
            SimpleValueHost inner("X", "x");
            return Generator(&inner).Generate("<?cs var:X ?>") == L"x" && name.size() == 1 ? name : "";
        }
    } host("", "");
    EXPECT_EQ(Generator(&host).Generate("<?cs var:A ?><?cs var:B ?>"), L"AB");
    EXPECT_THROW(Generator(&host).Generate("<?cs var:Bad ?>"), std::range_error);
}

} // namespace
