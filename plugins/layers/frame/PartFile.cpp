#include "plugins/layers/frame/PartFile.h"

#include "platform/system/FileContent.h"
#include "platform/system/Files.h"
#include "plugins/layers/frame/LayerFiles.h"
#include "plugins/layers/kml/OtherChanges.h"

namespace LumoLayer {

PartFile::PartFile(std::wstring folder, std::wstring baseName, std::wstring cityName, std::wstring loadedPath)
    : m_folder(std::move(folder)), m_baseName(std::move(baseName)), m_cityName(std::move(cityName)),
      m_loadedPath(std::move(loadedPath)), m_former(LongContent::Read(m_loadedPath)) {}

SaveResult PartFile::Save(const TKMLDraft& draft) {
    const auto refer = [](const std::wstring& name) { return L"files\\" + name; };
    if (SaveResult failure = draft.StorePictures(m_folder + L"files/", refer))
        return failure;

    const std::wstring path = OwnLayerFile(m_folder, m_baseName, m_cityName);
    LongContent own = draft.FileContent();
    if (SaveResult failure = Write(path, own))
        return failure;
    draft.ofGroups.DropOthers(m_folder + L"files/");
    m_former = std::move(own);
    // It was named after the city, and now has a successor.
    if (m_loadedPath == m_folder + m_cityName + L".kml" && m_loadedPath != path)
        DeleteFileW(m_loadedPath.c_str());
    return std::nullopt;
}

bool PartFile::IsUnchanged() const {
    return m_former.IsIn(OwnLayerFile(m_folder, m_baseName, m_cityName));
}

void PartFile::Remove() const {
    DeleteFileW(OwnLayerFile(m_folder, m_baseName, m_cityName).c_str());
}

SaveResult PartFile::Write(const std::wstring& path, const LongContent& own) const {
    if (!PathFileExistsW(path.c_str()) || m_former.IsIn(path))
        return SaveUserFile(path, own);
    const auto present = Platform::ReadFileContent(path);
    const TKMLDraft merged{present ? ReadLayers(own.Bytes()) : nullptr};
    if (merged.root &&
        TakeUpChanges(dynamic_cast<TKMLDocument&>(*merged.root->objects.front()), m_former.Bytes(), *present))
        return SaveUserFile(path, merged.FileContent());
    return SaveBesideDamaged(path, own);
}

} // namespace LumoLayer
