#pragma once

#include "platform/objects/Unknown.h"

#include <memory>
#include <string>
#include <vector>

class TiXmlElement;

namespace jqMap {
class JQRaster;
}

struct PluginRequirement {
    std::wstring tag;
    bool mandatory = true;
    bool operator==(const PluginRequirement&) const = default;
};

/// What is known of a plug-in: from its descriptor file, and later from its own XMLInfo. plugins/README.md has both
/// formats.
class PluginDescription {
public:
    enum class ModuleKind { Library = 1, ClassId, ProgId };

    /// Throws tstd::umsgexception for a descriptor that is not valid, and _com_error for a malformed class id.
    explicit PluginDescription(std::wstring descriptorPath);

    /// Reads the plug-in's XMLInfo, whose texts and icons replace the descriptor's. Throws tstd::umsgexception; what
    /// was read until then stays.
    void ParseRequirements(std::wstring_view info);

    const std::wstring& GetDescriptorPath() const { return m_descriptorPath; }

    ModuleKind GetModuleKind() const { return m_moduleKind; }
    const std::wstring& GetModulePath() const { return m_modulePath; }
    const GUID& GetClassId() const { return m_classId; }
    const std::wstring& GetProgId() const { return m_progId; }

    const std::wstring& GetTag() const { return m_tag; }
    const std::wstring& GetName() const { return m_name; }
    const std::wstring& GetDescription() const { return m_description; }
    const std::wstring& GetCopyright() const { return m_copyright; }
    /// As CHelpSvc::ShowHelp takes it.
    const std::wstring& GetHelpFile() const { return m_helpFile; }
    /// Both may be null.
    const std::shared_ptr<jqMap::JQRaster>& GetIcon() const { return m_icon; }
    const std::shared_ptr<jqMap::JQRaster>& GetSmallIcon() const { return m_smallIcon; }

    /// True until the plug-in has said which versions it needs.
    bool IsApiSupported() const { return m_apiSupported; }
    const std::vector<PluginRequirement>& GetRequiredPlugins() const { return m_requiredPlugins; }

private:
    void Parse();
    void ParseModule(const TiXmlElement& root);
    void ParseCommon(const TiXmlElement& root, bool required);
    void ParseRequirementList(const TiXmlElement& requirements);
    bool AreRequiredApisSupported() const;
    std::wstring BesideDescriptor(const std::wstring& path) const;

    std::wstring m_descriptorPath;
    ModuleKind m_moduleKind = ModuleKind::Library;
    std::wstring m_modulePath;
    GUID m_classId{};
    std::wstring m_progId;

    std::wstring m_tag;
    std::wstring m_name;
    std::wstring m_description;
    std::wstring m_copyright;
    std::wstring m_helpFile;
    std::shared_ptr<jqMap::JQRaster> m_icon;
    std::shared_ptr<jqMap::JQRaster> m_smallIcon;

    bool m_apiSupported = true;
    std::vector<std::wstring> m_requiredApis;
    std::vector<PluginRequirement> m_requiredPlugins;
};
