#include "testing/Environment.h"

#include <gmock/gmock.h>

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    Testing::CloseEnvironment();
    return RUN_ALL_TESTS();
}
