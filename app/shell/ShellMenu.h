#pragma once

class BaseViewThreadContext;

/// Adds "Открыть город…", the recent cities and the settings to the application menu of the view's frame.
void AddShellMenuEntries(BaseViewThreadContext& context);
