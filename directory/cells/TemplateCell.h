#pragma once

#include "api/idl/Directory.h"
#include "api/idl/Rasters.h"
#include "platform/objects/ComPtr.h"

#include <functional>
#include <map>
#include <string>

class BaseViewThreadContext;

/// HTML by the names that a template reads.
using TemplateValues = std::map<std::string, std::wstring>;
using LinkHandler = std::function<void(const std::wstring& link)>;

/// Fills a template, whose name is relative to "Directory/". Throws when it is missing or faulty.
std::wstring RenderCellTemplate(BaseViewThreadContext& context, const std::wstring& templateName,
                                const TemplateValues& values);

/// A static cell from such a template, with the pictures of its folder. Its links go to the handler while it is in a
/// grid.
ComPtr<VeskCore::IDirectoryViewCellController> CreateTemplateCell(BaseViewThreadContext& context,
                                                                  const std::wstring& templateName,
                                                                  const TemplateValues& values,
                                                                  LinkHandler onLink = {});

/// The same for a cell that does one thing, be it for its link, for a click anywhere or for Enter. It has the pictures
/// that are given.
ComPtr<VeskCore::IDirectoryViewCellController>
CreateNoticeCell(BaseViewThreadContext& context, const std::wstring& templateName, const TemplateValues& values,
                 std::function<void()> action, ComPtr<VeskCore::IRasterSet> images = nullptr);

/// The template reads the description, which is plain text and is escaped here, as "Description".
ComPtr<VeskCore::IDirectoryViewCellController> CreateNoResultsCell(BaseViewThreadContext& context,
                                                                   const std::wstring& description,
                                                                   const std::wstring& templateName,
                                                                   LinkHandler onLink = {});
