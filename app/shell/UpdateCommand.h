#pragma once

class BaseViewThreadContext;

/// Adds "Центр обновлений" to the ribbon and to the application menu of the view's frame.
void AddUpdateCommands(BaseViewThreadContext& context);
