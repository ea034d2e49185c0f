#include "tools/probe/testing/Questions.h"

#include <gtest/gtest.h>

namespace Probe {
namespace {

TEST(TripVerb, AnswersItsQuestions) {
    ExpectAnswers("trip.txt");
}

} // namespace
} // namespace Probe
