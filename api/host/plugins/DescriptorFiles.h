#pragma once

#include <string>
#include <vector>

/// The "*.jqxpi" files below a folder: its own in the order of their names, then those of its sub-folders likewise.
/// Links are followed, but no folder is entered twice. What cannot be read is left out.
std::vector<std::wstring> FindPluginDescriptorFiles(const std::wstring& folder);
