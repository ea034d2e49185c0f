#include "tools/probe/drive/Script.h"

#include "platform/text/CodePages.h"
#include "tools/probe/Verb.h"
#include "tools/probe/drive/Words.h"

#include <sstream>

namespace Probe::Drive {
namespace {

using Platform::FromUtf8;

constexpr int kLargestWindowSide = 8192;

enum class Operand { Target, Text, TextTarget, Word, Count, Side, Number, Keys, State, Button, Date, Mode };

struct Form {
    std::string_view name;
    Action action;
    std::vector<Operand> required = {};
    std::optional<Operand> further = {}; ///< May follow once.
    bool repeats = false;                ///< Or any number of times.
};

const std::vector<Form>& Forms() {
    using enum Operand;
    static const std::vector<Form> forms = {
        {"start", Action::Start, {}, Word, true},
        {"restart", Action::QuitIfRunning, {}, Word, true},
        {"quit", Action::Quit},
        {"end-session", Action::EndSession},
        {"kill", Action::Kill},
        {"click", Action::Click, {Target}},
        {"dblclick", Action::DoubleClick, {Target}},
        {"rclick", Action::RightClick, {Target}},
        {"hover", Action::Hover, {Target}},
        {"menu", Action::Menu, {TextTarget}, TextTarget, true},
        {"drag", Action::Drag, {Target, Target}},
        {"wheel", Action::Wheel, {Target, Number}},
        {"mouse-down", Action::MouseDown, {Button}, Target},
        {"mouse-up", Action::MouseUp, {Button}, Target},
        {"type", Action::Type, {Text}},
        {"copy", Action::Copy, {Word}},
        {"key", Action::Key, {Keys}},
        {"hold", Action::Hold, {Keys}},
        {"release", Action::Release, {Keys}},
        {"resize", Action::Resize, {Side, Side}},
        {"scale", Action::Scale, {Count}},
        {"screen", Action::Screen, {Side, Side}},
        {"close", Action::Close},
        {"choose-file", Action::ChooseFile, {Word}},
        {"rubric-tree", Action::RubricTree, {Text}, Text, true},
        {"wait", Action::Wait, {Count}},
        {"await", Action::Await, {Target}, Count},
        {"date", Action::Date, {Date}},
        {"expect", Action::Expect, {Target}, State},
        {"expect-not", Action::ExpectNot, {Target}},
        {"expect-above", Action::ExpectAbove, {Target, Target}},
        {"note-place", Action::NotePlace, {Target}},
        {"expect-place", Action::ExpectPlace, {Target}},
        {"expect-count", Action::ExpectCount, {Target, Count}},
        {"expect-inside", Action::ExpectInside, {Target, Target}},
        {"expect-apart", Action::ExpectApart, {Target, Target}},
        {"expect-clipboard", Action::ExpectClipboard, {Text}},
        {"expect-opened", Action::ExpectOpened, {Text}},
        {"expect-exit", Action::ExpectExit, {Count}},
        {"expect-scale", Action::ExpectScale, {Count, Count}},
        {"texts", Action::Texts},
        {"picture", Action::Picture, {Word}, Target},
        {"picture-part", Action::PicturePart, {Word, Target, Target}},
        {"run", Action::Run, {Word}, Word, true},
        {"spawn", Action::Spawn, {Word}, Word, true},
        {"printers", Action::Printers, {Word}},
        {"expect-jobs", Action::ExpectJobs, {Count}},
        {"expect-pages", Action::ExpectPages, {Count, Count}},
        {"expect-printed", Action::ExpectPrinted, {Count, Text}, Count},
        {"expect-on-page", Action::ExpectOnPage, {Count, Count, Text}, Count},
        {"save-job", Action::SaveJob, {Count, Word}},
        {"update-server", Action::ServerCommand, {Text}},
        {"feedback-server", Action::FeedbackServer, {Word}},
        {"expect-reports", Action::ExpectReports, {Count}},
        {"expect-reported", Action::ExpectReported, {Text}},
        {"updates", Action::Updates, {Mode}, Word, true},
        {"program-folder", Action::ProgramFolder, {Word}, Word, true},
        {"await-exit", Action::AwaitExit, {Count}},
        {"await-restart", Action::AwaitRestart},
        {"monkey", Action::Monkey, {Count, Count}},
    };
    return forms;
}

/// In the order of State.
constexpr std::string_view kStateNames[] = {"", "enabled", "disabled", "checked", "unchecked", "focused"};

constexpr std::pair<std::string_view, Target::Kind> kTargetPrefixes[] = {{"tag:", Target::Kind::Tag},
                                                                         {"id:", Target::Kind::Id},
                                                                         {"link:", Target::Kind::Link},
                                                                         {"at:", Target::Kind::At},
                                                                         {"map:", Target::Kind::Map}};

void Require(bool holds, const std::string& reason) {
    if (!holds)
        throw std::invalid_argument(reason);
}

int ParseInRange(std::string_view text, int least, int greatest = std::numeric_limits<int>::max()) {
    const int number = ParseNumber(text);
    Require(number >= least && number <= greatest, "out of range: " + std::string(text));
    return number;
}

/// Takes "[N]" off the word's end.
std::optional<int> TakeOrdinal(Word& word) {
    const std::size_t bracket = word.spelling.rfind('[');
    if (!word.spelling.ends_with(']') || bracket == word.spelling.npos)
        return std::nullopt;
    const std::string suffix = word.spelling.substr(bracket);
    const int ordinal = ParseInRange(std::string_view(suffix).substr(1, suffix.size() - 2), 1);
    word.spelling.resize(bracket);
    word.value.resize(word.value.size() - suffix.size());
    return ordinal;
}

Target ParseTarget(Word word) {
    Target target{.spelling = word.spelling};
    target.ordinal = TakeOrdinal(word);
    if (word.IsQuoted()) {
        target.text = WithSingleBlanks(FromUtf8(word.value));
        Require(word.spelling.ends_with('"') && !target.text.empty(), "not a target: " + target.spelling);
        return target;
    }

    const auto prefix =
        std::ranges::find_if(kTargetPrefixes, [&](const auto& entry) { return word.value.starts_with(entry.first); });
    Require(prefix != std::end(kTargetPrefixes) && word.value != prefix->first, "not a target: " + target.spelling);
    const std::string value = word.value.substr(prefix->first.size());
    target.kind = prefix->second;
    target.text = FromUtf8(value);
    if (target.kind == Target::Kind::Id)
        target.id = ParseNumber(value);
    if (target.kind == Target::Kind::At || target.kind == Target::Kind::Map) {
        const std::vector<int> point = ParseNumbers(value, 2);
        target.point = {point[0], point[1]};
    }
    return target;
}

std::vector<Key> ParseKeys(const std::string& chord) {
    std::vector<Key> keys;
    std::istringstream names(chord + '+');
    for (std::string name; std::getline(names, name, '+');) {
        const std::optional<Key> key = FindKey(FromUtf8(name));
        Require(key.has_value(), "not a key: " + chord);
        keys.push_back(*key);
    }
    return keys;
}

State ParseState(const std::string& name) {
    const auto found = std::find(std::begin(kStateNames) + 1, std::end(kStateNames), name);
    Require(found != std::end(kStateNames), "not a state: " + name);
    return static_cast<State>(found - kStateNames);
}

WallTime ParseDate(const std::string& dayText, const std::string& timeText) {
    using namespace std::chrono;
    constexpr int kFirstYear = 1970, kLastYear = 2199;
    const std::vector<int> date = ParseNumbers(dayText, 3, '-');
    const std::vector<int> time = ParseNumbers(timeText, 2, ':');
    const year_month_day chosen{year(date[0]), month(date[1]), day(date[2])};
    Require(chosen.ok() && date[0] >= kFirstYear && date[0] <= kLastYear && date[1] <= 12 && date[2] <= 31,
            "not a date: " + dayText);
    Require(time[0] >= 0 && time[0] < 24 && time[1] >= 0 && time[1] < 60, "not a time: " + timeText);
    return sys_days(chosen) + hours(time[0]) + minutes(time[1]);
}

class StepParser {
public:
    StepParser(std::vector<Word> words, int line) : m_words(std::move(words)), m_step{.line = line} {}

    Step Parse() {
        const std::string name = Next().spelling;
        const auto form = std::ranges::find(Forms(), name, &Form::name);
        Require(form != Forms().end(), "unknown step " + name);
        m_step.action = form->action;

        for (const Operand operand : form->required)
            Read(operand);
        for (bool may = form->further.has_value(); may && HasMore(); may = form->repeats)
            Read(*form->further);
        if (HasMore())
            throw std::invalid_argument("too much after " + name + ": " + Next().spelling);
        return m_step;
    }

private:
    bool HasMore() const { return m_next < m_words.size(); }

    const Word& Next() {
        Require(HasMore(), "too little after " + m_words[0].spelling);
        return m_words[m_next++];
    }

    const Word& NextQuoted() {
        const Word& word = Next();
        Require(word.IsQuoted(), "a text stands in double quotes: " + word.spelling);
        return word;
    }

    /// Its "[N]" may stand apart.
    void ReadTarget(Word word) {
        if (HasMore() && m_words[m_next].spelling.starts_with('[')) {
            word.value += m_words[m_next].value;
            word.spelling += Next().spelling;
        }
        m_step.targets.push_back(ParseTarget(word));
    }

    void ReadButton(const std::string& name) {
        Require(name == "left" || name == "right", "a button is left or right: " + name);
        m_step.button = name == "left" ? MouseButton::Left : MouseButton::Right;
    }

    void ReadMode(const std::string& name) {
        Require(name == "manual" || name == "check" || name == "install", "not a mode of updating: " + name);
        m_step.words.push_back(name);
    }

    void ReadDate(const std::string& day) { m_step.time = ParseDate(day, Next().value); }

    void Read(Operand operand) {
        switch (operand) {
        case Operand::Target: return ReadTarget(Next());
        case Operand::TextTarget: return ReadTarget(NextQuoted());
        case Operand::Text: return m_step.words.push_back(NextQuoted().value);
        case Operand::Word: return m_step.words.push_back(Next().value);
        case Operand::Mode: return ReadMode(Next().value);
        case Operand::Count: return m_step.numbers.push_back(ParseInRange(Next().value, 0));
        case Operand::Side: return m_step.numbers.push_back(ParseInRange(Next().value, 1, kLargestWindowSide));
        case Operand::Number: return m_step.numbers.push_back(ParseNumber(Next().value));
        case Operand::Keys: m_step.keys = ParseKeys(Next().value); return;
        case Operand::State: m_step.state = ParseState(Next().value); return;
        case Operand::Button: return ReadButton(Next().value);
        case Operand::Date: return ReadDate(Next().value);
        }
    }

    std::vector<Word> m_words;
    std::size_t m_next = 0;
    Step m_step;
};

/// A restart is one step yet.
std::vector<Step> ParseLines(std::string_view script, const Places& places) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    std::istringstream lines(
        std::string(script.substr(script.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0)));
    std::vector<Step> steps;
    int number = 1;
    for (std::string line; std::getline(lines, line); ++number) {
        try {
            if (std::vector<Word> words = SplitIntoWords(line, places); !words.empty())
                steps.push_back(StepParser(std::move(words), number).Parse());
        } catch (const std::invalid_argument& error) {
            throw SyntaxError(number, error.what());
        }
    }
    return steps;
}

bool StartsByItself(const std::vector<Step>& steps) {
    const auto first = std::ranges::find_if(
        steps, [](const Step& step) { return step.action == Action::Start || NeedsProgram(step.action); });
    return first != steps.end() && first->action == Action::Start;
}

} // namespace

std::vector<Step> ParseScript(std::string_view script, const Places& places) {
    const std::vector<Step> written = ParseLines(script, places);
    std::vector<Step> steps;
    std::vector<std::string> arguments{places.city};
    bool awaitsFrame = !StartsByItself(written);
    const auto addStart = [&](int line) {
        steps.push_back({.action = Action::Start, .line = line, .words = arguments});
        if (awaitsFrame)
            steps.push_back({Action::AwaitFrame, line});
    };

    if (awaitsFrame)
        addStart(written.empty() ? 1 : written.front().line);
    for (const Step& step : written) {
        const bool restarts = step.action == Action::QuitIfRunning;
        if (step.action == Action::Start || (restarts && !step.words.empty())) {
            arguments = step.words;
            awaitsFrame = false;
        }
        if (step.action == Action::Monkey) {
            for (int number = 0; number < step.numbers[1]; ++number)
                steps.push_back({.action = Action::Monkey, .line = step.line, .numbers = {step.numbers[0], number}});
            continue;
        }
        steps.push_back(step);
        if (restarts)
            addStart(step.line);
    }
    steps.push_back({Action::QuitIfRunning, steps.back().line});
    return steps;
}

Step ParseStep(std::string_view line, const Places& places) {
    return StepParser(SplitIntoWords(line, places), 0).Parse();
}

bool NeedsProgram(Action action) {
    using enum Action;
    constexpr Action kOutside[] = {Start,          QuitIfRunning, Wait,           Date,     ExpectOpened,
                                   ExpectExit,     Run,           Spawn,          Printers, ExpectJobs,
                                   ExpectPages,    ExpectPrinted, ExpectOnPage,   SaveJob,  ServerCommand,
                                   FeedbackServer, ExpectReports, ExpectReported, Updates,  ProgramFolder,
                                   AwaitExit,      AwaitRestart,  Monkey};
    return std::ranges::count(kOutside, action) == 0;
}

std::string_view NameOf(State state) {
    return kStateNames[static_cast<int>(state)];
}

} // namespace Probe::Drive
