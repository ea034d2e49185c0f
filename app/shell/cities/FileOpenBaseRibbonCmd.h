#pragma once

#include "api/util/commands/Commands.h"

class BaseViewThreadContext;

/// "Открыть город…": runs OpenBaseDialog.
class FileOpenBaseRibbonCmd final : public VeskUtil::VisibleCommandBase {
public:
    explicit FileOpenBaseRibbonCmd(BaseViewThreadContext& context);

private:
    void Execute() override;

    BaseViewThreadContext& m_context;
};
