#pragma once

#include "api/idl/Directory.h"
#include "api/idl/Rasters.h"
#include "platform/objects/ComPtr.h"

#include <functional>
#include <map>
#include <string>

class City;

namespace HtmlGen {
class HostList;
}

/// HTML by the names that a template reads.
using TemplateValues = std::map<std::string, std::wstring>;
using LinkHandler = std::function<void(const std::wstring& link)>;

/// A template of the HTML archive, with the pictures of its folder.
class CellTemplate {
public:
    /// The name is relative to "Directory/". Throws when there is no such file.
    CellTemplate(City& city, const std::wstring& name);

    /// Throws when the template is faulty.
    std::wstring Render(const TemplateValues& values) const;
    /// For a template that reads lists too.
    std::wstring RenderHosts(const HtmlGen::HostList& hosts) const;
    const ComPtr<VeskCore::IRasterSet>& GetImages() const { return m_images; }

private:
    std::string m_text;
    ComPtr<VeskCore::IRasterSet> m_images;
};

// Static cells from templates. Their functions are called only while they are in a grid.

/// It does one thing, be it for its link, for a click anywhere or for Enter, and has only the pictures that are given.
/// The template is filled when the cell is first shown.
ComPtr<VeskCore::IDirectoryViewCellController> CreateNoticeCell(City& city, const std::wstring& templateName,
                                                                const TemplateValues& values,
                                                                std::function<void()> action,
                                                                ComPtr<VeskCore::IRasterSet> images = nullptr);

/// What a page is for: the text of that number, which is HTML.
ComPtr<VeskCore::IDirectoryViewCellController> CreateIntroductionCell(UINT text);

/// The template reads the description, which is plain text and is escaped here, as "Description".
ComPtr<VeskCore::IDirectoryViewCellController> CreateNoResultsCell(City& city, const std::wstring& description,
                                                                   const std::wstring& templateName,
                                                                   LinkHandler onLink = {});
