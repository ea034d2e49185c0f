#include "plugins/layers/tree/Places.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gtest/gtest.h>

#include <ctime>

using namespace LumoLayer;

namespace {

class Places : public testing::Test {
protected:
    template <class Kind>
    Kind& Make(TUIFolder& folder, const wchar_t* name) {
        Kind& made = folder.Make<Kind>();
        made.FName = name;
        return made;
    }

    /// Such as "город(дом школа) ", with the names of all objects in the folder.
    static std::wstring Content(const TUIFolder& folder) {
        std::wstring content;
        for (int index = 0; index < folder.ChildCount(); ++index) {
            const auto* inner = dynamic_cast<const TUIFolder*>(&folder.Child(index));
            content += folder.Child(index).FName + (inner ? L'(' + Content(*inner) + L')' : L"") + L' ';
        }
        return content;
    }

    TestCity city;
    TUIDocument& document = *city.document;
    TUIFolder& notes = Make<TUIFolder>(document, L"Заметки");
    TUIPoint& home = Make<TUIPoint>(notes, L"дом");
    TUIFolder& trips = Make<TUIFolder>(notes, L"Походы");
    TUILine& ski = Make<TUILine>(trips, L"лыжня");
    TUIPoint& school = Make<TUIPoint>(notes, L"школа");
    TUIGroup& traffic = Make<TUIGroup>(document, L"Пробки");
    TUIPoint& jam = Make<TUIPoint>(traffic, L"затор");
};

TEST_F(Places, NewObjectsGoIntoTheNearestFolderThatIsSaved) {
    trips.FReadOnly = ski.FReadOnly = true;
    const std::pair<TUIObject*, TUIFolder*> cases[] = {{nullptr, &document}, {&notes, &notes}, {&school, &notes},
                                                       {&trips, &notes},     {&ski, &notes},   {&jam, &traffic}};
    for (const auto& [selected, target] : cases)
        EXPECT_EQ(&FindTarget(document, selected), target);
}

TEST_F(Places, NothingIsDroppedOnItselfOrIntoWhatLiesInIt) {
    const std::vector<TUIObject*> dragged{&trips, &school};
    for (TUIObject* target : std::initializer_list<TUIObject*>{&trips, &ski, &school})
        EXPECT_FALSE(FindDropPlace(document, target, dragged)) << Platform::ToUtf8(target->FName);
    for (TUIObject* target : std::initializer_list<TUIObject*>{nullptr, &notes, &home, &traffic})
        EXPECT_TRUE(FindDropPlace(document, target, dragged));
}

TEST_F(Places, DroppedObjectsKeepTheOrderOfTheirChoice) {
    const auto drop = [&](TUIObject* target, const std::vector<TUIObject*>& dragged) {
        MoveObjects(*FindDropPlace(document, target, dragged), dragged);
        return Content(document);
    };
    EXPECT_EQ(drop(&home, {&school, &ski}), L"Заметки(школа лыжня дом Походы() ) Пробки(затор ) ");
    EXPECT_EQ(drop(&trips, {&home, &school}), L"Заметки(лыжня Походы(дом школа ) ) Пробки(затор ) ");
    EXPECT_EQ(drop(nullptr, {&trips, &jam}), L"Заметки(лыжня ) Пробки() Походы(дом школа ) затор ");
}

TEST_F(Places, ManyObjectsMoveAndGoAsFastAsTheyAreMade) {
    const std::clock_t start = std::clock();
    std::vector<TUIObject*> dragged;
    for (int i = 0; i < 40'000; ++i)
        dragged.push_back(&document.Make<TUIPoint>());
    const std::clock_t made = std::clock();
    dragged.resize(dragged.size() / 2); // the others stay behind them
    MoveObjects({trips, &ski}, dragged);
    TakeObjects(dragged);
    EXPECT_LT(std::clock() - made, 5 * (made - start));
}

TEST_F(Places, AMoveThatWouldLoseObjectsOrLeaveTheFoldersTimeIsRefused) {
    const auto textFor = [&](TUIObject& target, const std::vector<TUIObject*>& dragged) {
        const auto refusal = FindRefusal(*FindDropPlace(document, &target, dragged), dragged);
        return refusal ? std::wstring(refusal->text).substr(0, 11) : L"";
    };
    const auto span = [](TUIObject& object, DATE begin, DATE end) {
        static_cast<TTimeSpan&>(object) = {true, begin, end};
    };
    EXPECT_EQ(textFor(notes, {&jam}), L"");
    EXPECT_EQ(textFor(traffic, {&home}), L"Невозможно ");
    EXPECT_EQ(textFor(jam, {&home}), L"Невозможно ");

    TUIFolder& feast = Make<TUIFolder>(document, L"Праздник");
    span(feast, 10, 20);
    EXPECT_EQ(textFor(feast, {&home, &trips}), L"");
    span(ski, 10, 20);
    EXPECT_EQ(textFor(feast, {&home, &trips}), L"");
    span(ski, 9, 15);
    EXPECT_EQ(textFor(feast, {&home, &trips}), L"Интервал со");
    span(trips, 12, 13);
    EXPECT_EQ(textFor(feast, {&home, &trips}), L"") << "the folder's own span counts";

    feast.FReadOnly = true;
    EXPECT_EQ(textFor(feast, {&home}), L"Перемещение");
    school.FReadOnly = true;
    EXPECT_EQ(textFor(trips, {&home, &school}), L"Перемещение");
}

} // namespace
