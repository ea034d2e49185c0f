#pragma once

class BaseViewThreadContext;

namespace Feedback {

/// Adds "Добавить организацию" to the application menu of the view's frame, if feedback is available.
void AddMainMenuCommand(BaseViewThreadContext& context);

} // namespace Feedback
