#pragma once

#include <string>

namespace Platform {

/// Without a display: answers the file dialog that was opened last. An empty path cancels. False when none is open.
bool AnswerFileQuestion(const std::string& path);
bool IsFileQuestionOpen();

} // namespace Platform
