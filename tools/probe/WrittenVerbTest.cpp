#include "testing/TestFiles.h"
#include "tools/probe/testing/Questions.h"

#include <gtest/gtest.h>

namespace Probe {
namespace {

TEST(WrittenVerb, WhatTheProgramWritesItFindsFirst) {
    EXPECT_EQ(Ask(Testing::BuildPath("cities/real_names.jqdat"), "written"), "ok\n");
}

} // namespace
} // namespace Probe
