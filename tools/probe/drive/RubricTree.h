#pragma once

#include <string>
#include <vector>

namespace Probe::Drive {

/// Has the main frame's view open its modal tree of rubrics, as a plug-in would, and returns at once. The name of the
/// chosen rubric goes to the clipboard. Texts are UTF-8. Call it while the program is idle; throws without a view.
void OpenRubricTree(const std::string& initialText, const std::vector<std::string>& refusedNames);

} // namespace Probe::Drive
