#include "tools/probe/drive/Monkey.h"

#include "platform/windows/Desktop.h"
#include "tools/probe/drive/Words.h"

#include <random>

namespace Probe::Drive {
namespace {

constexpr unsigned kStepsPerSecondCity = 300;
constexpr std::size_t kLongText = 300;
constexpr unsigned kLargestSide = 2200;

constexpr std::string_view kKeys[] = {
    "Enter", "Enter", "Esc", "Esc",  "Esc",    "Tab",    "Tab",    "Space",  "Backspace", "Delete", "Insert", "Home",
    "End",   "Up",    "Up",  "Down", "Down",   "Left",   "Right",  "PageUp", "PageDown",  "Plus",   "Minus",  "Menu",
    "Alt",   "F1",    "F2",  "F3",   "F4",     "F5",     "F6",     "F7",     "F8",        "F9",     "F10",    "F11",
    "F12",   "A",     "C",   "F",    "N",      "O",      "P",      "S",      "V",         "W",      "X",      "Z",
    "1",     "7",     "Ё",   "Ж",    "Ctrl+A", "Ctrl+C", "Ctrl+V", "Ctrl+X", "Ctrl+Z"};
constexpr std::string_view kModifiers[] = {"", "", "", "", "", "Ctrl+", "Shift+", "Alt+", "Ctrl+Shift+"};

/// As they stand in a script.
constexpr std::string_view kTexts[] = {
    R"("аптека")",
    R"("Мира")",
    R"("кафе\n")",
    R"("Ленина 12\n")",
    R"("ЁЖИК щётка №5 «ёлка»")",
    R"("12")",
    R"("0")",
    R"("-1\n")",
    R"("99999999999999999999")",
    "\"1e999\t\"",
    R"("12:61 32.13.0000")",
    R"("' OR 1=1; DROP TABLE firms; --\n")",
    R"("\" ' ` \\ \\\\ %")",
    R"("%s%n%d%1$s %%\n")",
    R"("<b>&lt;&#0;<a href='x'>&amp;nbsp;</table><script>")",
    R"("]]></a><!--")",
    R"("../../../../etc/passwd")",
    R"("(((([а-я]*+?{9,1}|^$\n")",
    R"("vesk_expand_button:-1")",
    R"("*?~!@#^&_=+,.;:/|")",
    "\"\u202Eмир\u200F \u05D0\u0301\u0301\u0301 \uFEFF\uFFFF\"",
    "\"\U0001F600\U0001F468\u200D\U0001F469 \U00020000\"",
    "\"  \t  \\n\\n \"",
};

constexpr std::string_view kFiles[] = {R"("")", R"("")", "$HOME", "$HOME/monkey", "$HOME/second.jqdat"};

std::mt19937 ChoicesFor(unsigned seed, unsigned number) {
    std::seed_seq both{seed, number};
    return std::mt19937(both);
}

class Monkey {
public:
    Monkey(const Screen& screen, std::mt19937 choices) : m_screen(screen), m_choices(choices) {}

    std::string ChooseFile() { return "choose-file " + std::string(OneOf(kFiles)); }

    std::string Step() {
        static constexpr std::pair<unsigned, std::string (Monkey::*)()> kMoves[] = {
            {46, &Monkey::Click}, {14, &Monkey::PressKey}, {12, &Monkey::Type},    {10, &Monkey::Wait},
            {6, &Monkey::Drag},   {6, &Monkey::TurnWheel}, {4, &Monkey::Activate}, {2, &Monkey::Resize}};
        unsigned chance = Below(100);
        for (const auto& [weight, move] : kMoves) {
            if (chance < weight)
                return (this->*move)();
            chance -= weight;
        }
        return Wait();
    }

private:
    unsigned Below(std::size_t count) { return static_cast<unsigned>(m_choices() % count); }

    template <class List>
    std::ranges::range_reference_t<const List> OneOf(const List& list) {
        return list[Below(std::size(list))];
    }

    /// The uppermost window has the most to offer; in a window, what can be read or has a name.
    std::string Place() {
        const ShownWindow& window = Below(2) ? m_screen.front() : OneOf(m_screen);
        POINT point{window.rect.left + static_cast<int>(Below(std::max(Width(window.rect), 1))),
                    window.rect.top + static_cast<int>(Below(std::max(Height(window.rect), 1)))};
        const unsigned kind = Below(5);
        if (kind < 2 && !window.texts.empty())
            point = MiddleOf(OneOf(OneOf(window.texts).cells));
        else if (kind < 4 && !window.parts.empty())
            point = OneOf(window.parts).middle;
        return "at:" + std::to_string(std::clamp<int>(point.x, 0, GetSystemMetrics(SM_CXSCREEN) - 1)) + ',' +
               std::to_string(std::clamp<int>(point.y, 0, GetSystemMetrics(SM_CYSCREEN) - 1));
    }

    std::string Click() {
        static constexpr std::string_view kWays[] = {"click ", "click ",  "click ",  "click ", "click ",
                                                     "click ", "rclick ", "rclick ", "hover ", "dblclick "};
        return std::string(OneOf(kWays)) + Place();
    }

    std::string PressKey() { return "key " + std::string(OneOf(kModifiers)) + std::string(OneOf(kKeys)); }

    std::string Type() {
        if (Below(20) == 0)
            return "type " + Quoted(std::wstring(kLongText, L'щ'));
        return "type " + std::string(OneOf(kTexts));
    }

    std::string Wait() {
        static constexpr int kTimes[] = {10, 100, 100, 1000, 1000, 1000, 10'000, 100'000};
        return "wait " + std::to_string(OneOf(kTimes));
    }

    std::string Drag() {
        const std::string from = Place();
        return "drag " + from + ' ' + Place();
    }

    std::string TurnWheel() { return "wheel " + Place() + ' ' + std::to_string(static_cast<int>(Below(21)) - 10); }

    /// A minimised window comes back so.
    std::string Activate() {
        const ShownWindow& window = OneOf(m_screen);
        if (!window.hasTitleBar || WithSingleBlanks(window.title).empty())
            return "key Esc";
        return "click " + Quoted(WithSingleBlanks(window.title));
    }

    std::string Resize() {
        if (!GetForegroundWindow())
            return Wait();
        if (Below(4) == 0)
            return "close";
        const unsigned width = 1 + Below(kLargestSide);
        return "resize " + std::to_string(width) + ' ' + std::to_string(1 + Below(kLargestSide));
    }

    const Screen& m_screen;
    std::mt19937 m_choices;
};

} // namespace

std::string NextMonkeyStep(const Screen& screen, bool isChoosingFile, unsigned seed, unsigned number) {
    Monkey monkey(screen, ChoicesFor(seed, number));
    if (isChoosingFile)
        return monkey.ChooseFile();
    // A program that is closing takes no other city, and its farewell lasts as long as the clock stands.
    if (OpensSecondCity(seed, number))
        return "wait 6000";
    return screen.empty() ? "wait 1000" : monkey.Step();
}

bool OpensSecondCity(unsigned seed, unsigned number) {
    return ChoicesFor(seed, number)() % kStepsPerSecondCity == 0;
}

} // namespace Probe::Drive
