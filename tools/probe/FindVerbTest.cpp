#include "tools/probe/testing/Questions.h"

#include <gtest/gtest.h>

namespace Probe {
namespace {

TEST(FindVerb, AnswersItsQuestions) {
    ExpectAnswers("find.txt");
}

} // namespace
} // namespace Probe
