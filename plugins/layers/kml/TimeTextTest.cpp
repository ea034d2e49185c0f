#include "plugins/layers/kml/TimeText.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

namespace LumoLayer {
namespace {

/// Seven hours to the east of Greenwich.
class Novosibirsk {
public:
    Novosibirsk() { Use("NSK-7"); }
    ~Novosibirsk() { m_former ? Use(m_former->c_str()) : (unsetenv("TZ"), tzset()); }

private:
    static void Use(const char* zone) {
        setenv("TZ", zone, 1);
        tzset();
    }
    const std::optional<std::string> m_former =
        std::getenv("TZ") ? std::optional<std::string>(std::getenv("TZ")) : std::nullopt;
};

TEST(TimeText, HasAllFormsOfTheStandardAndOurs) {
    const Novosibirsk zone;
    struct Case {
        const wchar_t* text;
        double begin;
        double end;
    };
    for (const auto& [text, begin, end] : {Case{L"40909.5", 40909.5, 40909.5},
                                           {L"2012", 40909, 41275},
                                           {L"2012-02", 40940, 40969},
                                           {L"2012-12-31", 41274, 41275},
                                           {L"2012-01-01T12:00:00", 40909.5, 40909.5},
                                           {L"2012-01-01T12:00:00.25Z", 40909.5 + 7 / 24.0, 40909.5 + 7 / 24.0},
                                           {L"2012-01-01T12:00:00+03:00", 40909.5 + 4 / 24.0, 40909.5 + 4 / 24.0},
                                           {L"2012-13", 0, 0},
                                           {L"12.01.2012", 0, 0},
                                           {L"2012-01-01x", 0, 0},
                                           {L"", 0, 0}}) {
        EXPECT_NEAR(KMLTextToMoment(text), begin, 1e-6) << text;
        EXPECT_NEAR(KMLTextToMoment(text, true), end, 1e-6) << text;
    }
    EXPECT_EQ(MomentToKMLText(40909.25), L"2012-01-01T06:00:00+07:00");
    EXPECT_EQ(KMLTextToMoment(MomentToKMLText(40909.25)), 40909.25);
}

} // namespace
} // namespace LumoLayer
