#pragma once

#include "app/view/BaseViewThreadContext.h"
#include "core/text/Conversion.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

/// The sample town on a thread of its own, where menus and modal dialogs run their loops while the test works them.
class TownThread : public testing::Test {
protected:
    TownThread() {
        thread.Run([this] {
            context = std::make_unique<BaseViewThreadContext>(AnsiToWide(Testing::SampleTownPath().string()));
            context->OpenView();
        });
    }

    ~TownThread() override {
        thread.Run([this] { context.reset(); });
    }

    TestDrive drive;
    WindowThread thread;
    std::unique_ptr<BaseViewThreadContext> context;
};
