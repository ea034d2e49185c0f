#pragma once

class BaseViewThreadContext;

/// Puts the program's help, "Выходные данные" and "О программе" into the application menu of the view's frame.
void AddHelpMenuEntries(BaseViewThreadContext& context);
