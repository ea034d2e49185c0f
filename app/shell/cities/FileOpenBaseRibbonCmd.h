#pragma once

#include "api/util/commands/Commands.h"

/// "Открыть город…": runs OpenBaseDialog.
class FileOpenBaseRibbonCmd final : public VeskUtil::VisibleCommandBase {
public:
    FileOpenBaseRibbonCmd();

private:
    void Execute() override;
};
