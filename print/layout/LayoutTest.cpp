#include "core/drawing/OwnedDC.h"
#include "platform/Rect.h"
#include "print/elements/PrintElementImpl.h"
#include "print/layout/VeskPrintColumnLayoutManager.h"

#include <gmock/gmock.h>

#include <random>
#include <sstream>

using testing::Each;
using testing::HasSubstr;
using testing::Not;

namespace {

// A letter of the drawn pages is as wide as the gap between columns, and as high as the one between rows.
constexpr int kAcross = 38;
constexpr int kDown = 8;
constexpr int kPageLetters = 5;

/// A page on which each element is drawn with its letter. What stands on something else becomes a '#'.
class Paper {
public:
    explicit Paper(int rows) : m_rows(rows, std::string(kPageLetters, ' ')) {}

    void Draw(char letter, const RECT& rect) {
        for (int y = rect.top / kDown; y < rect.bottom / kDown; ++y)
            for (int x = rect.left / kAcross; x < rect.right / kAcross; ++x)
                m_rows.at(y).at(x) = m_rows[y][x] == ' ' ? letter : '#';
    }

    /// The rows with a '|' between them.
    std::string Text() const {
        std::string text;
        for (const std::string& row : m_rows)
            text += row.substr(0, row.find_last_not_of(' ') + 1) + '|';
        return text.substr(0, text.find_last_not_of('|') + 1);
    }

private:
    std::vector<std::string> m_rows;
};

/// A text of some lines, each a letter high. A capital spans the page.
class Lines final : public VeskHidden::IPrintElement, public Private::IPrintElementPropertiesInt {
public:
    /// As "a4". A '^' or '_' before it puts it at the top or the foot of every page; with a '!' after it, it declines
    /// to begin on fewer than three lines, and with a '?' where it would not end.
    Lines(const std::string& text, std::unique_ptr<Paper>& paper)
        : m_place(std::isalpha(text[0]) ? ' ' : text[0]), m_letter(text[m_place != ' ']), m_paper(paper),
          printed(std::stoi(text.substr(1 + (m_place != ' ')))), m_leastRoom(text.ends_with('!')   ? 3
                                                                             : text.ends_with('?') ? std::ssize(printed)
                                                                                                   : 0) {}

    int GetWidth(HDC, int availableWidth) override {
        return std::isupper(m_letter) ? availableWidth : m_letter == 'w' ? 2 * kAcross : kAcross;
    }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC) override { return std::make_shared<Job>(*this); }

    bool IsFixed() const override { return m_place != ' '; }
    bool IsAtTop() const override { return m_place == '^'; }
    bool IsAtBottom() const override { return m_place == '_'; }

private:
    class Job final : public VeskHidden::IElementPrintJob {
    public:
        explicit Job(Lines& lines) : m_lines(lines) {}

        void BeginAnywhere() override { m_beginsAnywhere = true; }
        RECT PrintPart(HDC, const RECT& area) override { return Place(area, true); }
        RECT MeasurePart(HDC, const RECT& area) override { return Place(area, false); }
        bool HasMore() const override { return !m_lines.IsFixed() && m_next < std::ssize(m_lines.printed); }

    private:
        RECT Place(const RECT& area, bool draw) {
            int count = std::min<int>(Height(area) / kDown, m_lines.printed.size() - m_next);
            if (!m_beginsAnywhere && m_next == 0 && Height(area) / kDown < m_lines.m_leastRoom)
                count = 0;
            RECT used{area.left, area.top, area.right, area.top + count * kDown};
            if (m_lines.IsAtBottom())
                OffsetRect(&used, 0, area.bottom - used.bottom);
            if (draw) {
                m_lines.m_paper->Draw(m_lines.m_letter, used);
                for (int line = 0; line < count; ++line)
                    ++m_lines.printed[m_next + line];
            }
            m_next += m_lines.IsFixed() ? 0 : count;
            return used;
        }

        Lines& m_lines;
        int m_next = 0;
        bool m_beginsAnywhere = false;
    };

    char m_place;
    char m_letter;
    std::unique_ptr<Paper>& m_paper;

public:
    std::vector<int> printed; ///< How many times each line was.

private:
    std::ptrdiff_t m_leastRoom;
};

/// Elements in two columns.
class Group final : public print_impl::PrintElementAndJobImpl {
    void PrepareLayoutManager(HDC, const RECT&) override {
        SetLayoutManager(std::make_shared<VeskPrintColumnLayoutManager>(2));
    }
};

/// How many rows of each page are printed in its two columns, as "6+3 2+0".
std::string HeightsOf(const std::string& pages) {
    std::string heights;
    std::istringstream all(pages);
    for (std::string page; std::getline(all, page, '/');) {
        int left = 0, right = 0;
        std::istringstream rows(page);
        for (std::string row; std::getline(rows, row, '|');) {
            left += !row.empty() && row.front() != ' ';
            right += row.size() == kPageLetters;
        }
        heights += (heights.empty() ? "" : " ") + std::to_string(left) + '+' + std::to_string(right);
    }
    return heights;
}

struct Case {
    int columns;
    const char* elements;
    int rows;
    int firstRows;
    const char* pages;
};

class Layout : public testing::Test {
protected:
    void ExpectPages(std::initializer_list<Case> cases) {
        for (const auto& [columns, elements, rows, firstRows, pages] : cases)
            EXPECT_EQ(Draw(columns, elements, rows, firstRows), pages) << elements;
    }

    /// The pages that the elements fill, with a '/' between them. The first may have fewer rows. Parentheses hold a
    /// group.
    std::string Draw(VeskPrintColumnLayoutManager& manager, const std::string& elements, int rows, int firstRows = 0) {
        print_impl::PrintElementContainerImpl container;
        std::vector<std::shared_ptr<Lines>> all;
        std::shared_ptr<Group> group;
        std::istringstream words(elements);
        for (std::string word; words >> word;) {
            if (word == "(") {
                container.AddElement(group = std::make_shared<Group>(), true);
            } else if (word == ")") {
                group.reset();
            } else {
                all.push_back(std::make_shared<Lines>(word, m_paper));
                (group ? *group : container).AddElement(all.back(), true);
            }
        }

        const RECT page{0, 0, kPageLetters * kAcross, rows * kDown};
        const RECT firstPage{0, (rows - firstRows) * kDown, page.right, page.bottom};
        const auto layout = manager.Place(container, m_dc.get(), page, firstRows ? firstPage : RECT{});
        std::string pages;
        for (int number = 1; number <= layout->GetPageCount(); ++number) {
            m_paper = std::make_unique<Paper>(rows);
            RenderLayoutPage(container, m_dc.get(), *layout, number);
            pages += (number > 1 ? "/" : "") + m_paper->Text();
        }
        for (const auto& element : all) {
            if (!element->IsFixed()) {
                EXPECT_THAT(element->printed, Each(1)) << elements << '\n' << pages;
            }
        }
        return pages;
    }

    std::string Draw(int columns, const std::string& elements, int rows, int firstRows) {
        VeskPrintColumnLayoutManager manager(columns);
        return Draw(manager, elements, rows, firstRows);
    }

private:
    OwnedDC m_dc{CreateCompatibleDC(nullptr)};
    std::unique_ptr<Paper> m_paper;
};

TEST_F(Layout, ElementsAreStackedBetweenWhatStandsOnEveryPage) {
    ExpectPages({
        {1, "", 9, 0, ""},
        {1, "^t1 _f1", 12, 0, "ttttt|||||||||||fffff"},
        {1, "a3 b3 c3", 9, 4, "|||||aaaaa|aaaaa|aaaaa/bbbbb|bbbbb|bbbbb|||ccccc|ccccc|ccccc"},
        {1, "a9", 9, 0, "aaaaa|aaaaa|aaaaa|aaaaa|aaaaa|aaaaa|aaaaa|aaaaa|aaaaa"},
        {1, "^t1 _f1 a2 b3!", 12, 0, "ttttt|||aaaaa|aaaaa|||||||fffff/ttttt|||bbbbb|bbbbb|bbbbb||||||fffff"},
        // On a page that is always low, and with an advert that would fill it.
        {1, "^t3 a3!", 8, 0, "ttttt|ttttt|ttttt|||aaaaa|aaaaa/ttttt|ttttt|ttttt|||aaaaa"},
        {1, "^t3 a3", 3, 0, "aaaaa|aaaaa|aaaaa"},
    });
}

TEST_F(Layout, ColumnsEndAtNearlyTheSameHeight) {
    ExpectPages({
        {3, "a2 b3 c2", 9, 0, "a b c|a b c|  b"},
        {2, "a2 b2 c2 d2", 9, 0, "aa cc|aa cc||bb dd|bb dd"},
        {2, "a2 b6 c2", 12, 0, "aa cc|aa cc||bb|bb|bb|bb|bb|bb"},
        {2, "a6 b3 c3", 12, 0, "aa bb|aa bb|aa bb|aa|aa cc|aa cc|   cc"},
        {2, "a1 b1", 40, 0, "aa||bb"},
        {2, "a15 b2", 6, 0, "aa aa|aa aa|aa aa|aa aa|aa aa|aa aa/aa bb|aa bb|aa"},
        // The first page may be too low for an element, and a full one is no reason for another.
        {3, "a2 b5! c2", 6, 2, "||||a|a/b c|b c|b|b|b"},
        {2, "a4! b3", 6, 2, "/aa bb|aa bb|aa bb|aa"},
        {2, "a6 b6", 6, 0, "aa bb|aa bb|aa bb|aa bb|aa bb|aa bb"},
        {2, "a3!", 2, 0, "aa aa|aa"},
        // A wide element stands below the columns before it.
        {2, "a2 b3 C1 d2 e2", 12, 0, "aa bb|aa bb|   bb||CCCCC||dd ee|dd ee"},
    });
}

TEST_F(Layout, ElementsAreCutForAPageOrForALongColumn) {
    const struct {
        const char* elements;
        int rows;
        int firstRows;
        const char* heights;
    } cases[] = {
        // It would wait for the next page, but that is spared.
        {"a20?", 40, 16, "10+10"},
        // It waits: another page is needed anyway, or this one is too low.
        {"a20? b20?", 40, 16, "0+0 20+20"},
        {"a20?", 40, 14, "0+0 20+0"},
        // The last page is balanced with whole elements,
        {"a6 b3 c3", 12, 0, "6+6"},
        {"a40", 70, 0, "40+0"},
        // and with cuts only where a column is long.
        {"a60", 70, 0, "30+30"},
    };
    for (const auto& [elements, rows, firstRows, heights] : cases)
        EXPECT_EQ(HeightsOf(Draw(2, elements, rows, firstRows)), heights) << elements;
}

TEST_F(Layout, ColumnsGiveWayToTheNarrowestElement) {
    VeskPrintColumnLayoutManager manager(3);
    EXPECT_EQ(Draw(manager, "w2 w2", 9), "ww ww|ww ww");
    EXPECT_EQ(manager.GetColumnCount(), 2);
    EXPECT_EQ(Draw(manager, "a2 b2 C1", 9), "aa bb|aa bb||CCCCC");
    EXPECT_EQ(Draw(manager, "A1 B1", 9), "AAAAA|||BBBBB");
    EXPECT_EQ(manager.GetColumnCount(), 1);
}

TEST_F(Layout, AGroupGoesOnFromPageToPage) {
    EXPECT_EQ(Draw(1, "a3 ( b4! c4! ) d1", 9, 0), "aaaaa|aaaaa|aaaaa|||bb bb|bb|bb/cc|cc|cc|cc|||ddddd");
    EXPECT_EQ(Draw(1, "a6 ( b4! c4! ) d1", 9, 0),
              "aaaaa|aaaaa|aaaaa|aaaaa|aaaaa|aaaaa/bb cc|bb cc|bb cc|bb cc|||ddddd");
}

TEST_F(Layout, NothingIsLostOrOverlapsWhateverIsPlaced) {
    std::mt19937 random(23);
    const auto upTo = [&](int most) { return std::uniform_int_distribution(1, most)(random); };
    for (int round = 0; round < 2000; ++round) {
        const int columns = upTo(3);
        std::string elements;
        for (int count = upTo(9); count > 0; --count) {
            elements.append(upTo(9) == 1 ? "A" : "a")
                .append(std::to_string(upTo(12)))
                .append(upTo(3) == 1 ? "! " : " ");
            if (columns == 1 && upTo(3) == 1)
                elements.append("( a3! b3 c12 ) ");
        }
        const int rows = 1 + upTo(15);
        EXPECT_THAT(Draw(columns, elements, rows, upTo(rows)), Not(HasSubstr("#"))) << elements;
    }
}

} // namespace
