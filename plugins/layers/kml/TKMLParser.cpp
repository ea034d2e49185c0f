#include "plugins/layers/kml/TKMLParser.h"

#include "platform/objects/ComError.h"
#include "platform/ribbon/CXTPImage.h"
#include "platform/system/FileContent.h"
#include "platform/system/Files.h"
#include "platform/system/LetterCase.h"
#include "plugins/layers/kml/Pictures.h"
#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {
namespace {

using Kind = TKMLFileManager::LocationKind;

bool IsArchiveName(const std::wstring& location) {
    return Platform::EqualInAnyCase(ExtractExtension(location), L".kmz");
}

bool IsPictureName(const std::wstring& path) {
    constexpr std::wstring_view kExtensions[] = {L".png", L".jpg", L".ico", L".bmp"};
    const std::wstring extension = ExtractExtension(path);
    return std::ranges::any_of(kExtensions, [&](auto known) { return Platform::EqualInAnyCase(extension, known); });
}

/// It becomes part of addresses that stand in double quotes.
std::wstring SourceNameOf(const std::wstring& location) {
    std::wstring name = ExtractBareFileName(location);
    std::ranges::replace(name, L'"', L'\'');
    return name;
}

void DeleteTemporary(std::wstring& path) {
    if (!path.empty())
        DeleteFileW(path.c_str());
    path.clear();
}

} // namespace

TKMLParser::TKMLParser(ProxyAccess access) : m_manager(std::move(access)), m_archive(m_folder.Path()) {}

bool TKMLParser::Load(const std::wstring& location) {
    if (m_manager.IsBusy())
        return false;
    m_document.CloseDocument();
    DeleteTemporary(m_layerFile);
    const std::wstring path = FetchLayer(location);
    if (path.empty())
        return false;

    m_sourceName = SourceNameOf(location);
    m_isArchive = IsArchiveName(path);
    if (!m_isArchive) {
        m_archive.Clear();
        return m_document.LoadDocument(path) == TXMLDocument::Done;
    }
    if (!m_archive.Open(path) || m_document.LoadDocument(m_archive.DocFile()) != TXMLDocument::Done)
        return false;
    if (!m_manager.resourceFolder.empty())
        m_copiesName =
            m_archive.CopyEmbeddedFiles(m_sourceName, m_manager.baseFolder + m_manager.resourceFolder, isReload);
    return true;
}

bool TKMLParser::Parse() {
    TakeRoot(nullptr);
    TXMLObject* element = m_document.Root();
    if (!element || !Platform::EqualInAnyCase(element->NodeName(), TKMLRoot::kTagName))
        return false;
    auto root = std::make_shared<TKMLRoot>();
    try {
        root->ReadNode(*element);
    } catch (const _com_error&) { // text where elements are listed
        return false;
    }
    m_document = TXMLDocument(); // or it would take a third as much memory as the layers
    TakeRoot(std::move(root));
    return true;
}

void TKMLParser::NewDocument(const std::wstring& path) {
    TakeRoot(std::make_shared<TKMLRoot>());
    m_isArchive = IsArchiveName(path);
    if (m_isArchive)
        m_archive.PrepareDocFile();
    m_sourceName = SourceNameOf(path);
}

void TKMLParser::LinkPicture(std::wstring& href, const std::wstring& name,
                             const std::shared_ptr<const std::string>& file) {
    if (file && ExtractBareFileName(name) == name)
        m_newPictures.push_back({&href, name, file});
    else
        href = ResourceRef(name);
}

TKMLDraft TKMLParser::TakeDraft() {
    TKMLDraft draft{m_root, std::move(m_newPictures)};
    TakeRoot(nullptr);
    return draft;
}

bool TKMLParser::Save(const std::wstring& path, bool isSilent) {
    const Kind kind = TKMLFileManager::GetLocationKind(path);
    if (!m_root || (kind != Kind::Relative && kind != Kind::Local))
        return false;
    const std::wstring file = kind == Kind::Relative ? m_manager.baseFolder + path : path;
    const std::wstring document = m_isArchive ? m_archive.DocFile() : file;
    if (document.empty() || (!isSilent && !m_document.CreateDocument(document, std::wstring(TKMLRoot::kTagName))))
        return false;
    const TKMLDraft draft{m_root, std::exchange(m_newPictures, {})};
    draft.StorePictures(m_manager.baseFolder + m_manager.resourceFolder,
                        [this](const std::wstring& name) { return ResourceRef(name); });
    return Platform::ReplaceFileContent(document, draft.FileContent()) && (!m_isArchive || m_archive.SaveKMZ(file));
}

std::wstring TKMLParser::ResolveResource(const std::wstring& href) {
    DeleteTemporary(m_resourceFile);
    const std::wstring name = ExtractBareFileName(href);
    switch (TKMLFileManager::GetLocationKind(href)) {
    case Kind::Relative: return m_isArchive && !name.empty() ? OwnCopy(m_archive.StagedFile(name)) : PathFor(name);
    case Kind::Local: return OwnCopy(href);
    case Kind::Web: return FetchResource(href);
    default: return {};
    }
}

const TKMLPicture* TKMLParser::FindPicture(const std::wstring& href) {
    const auto [entry, isNew] = m_pictures.try_emplace(href);
    if (isNew)
        entry->second = ReadPicture(href);
    return entry->second.file ? &entry->second : nullptr;
}

std::wstring TKMLParser::ResourceRef(const std::wstring& name) {
    const Kind kind = TKMLFileManager::GetLocationKind(name);
    if (kind != Kind::Relative)
        return kind == Kind::Local ? name : L"";
    if (!m_isArchive)
        return m_manager.resourceFolder + name;
    if (!m_archive.HasFile(name))
        m_archive.AddFile(PathFor(name), name);
    return L"files/" + name;
}

TKMLObject* TKMLParser::FindStyle(std::wstring_view url, const TKMLDocument* document) {
    if (url.starts_with(L'#'))
        url.remove_prefix(1);
    if (url.empty() || !document)
        return nullptr;

    const auto [entry, isNew] = m_ids.try_emplace(document);
    Ids& ids = entry->second;
    const auto list = [&](const auto& objects) {
        for (const auto& object : objects)
            ids.emplace(Platform::FoldCase(object->Id), object.get());
    };
    if (isNew) {
        list(document->styles);
        list(document->schemas);
        list(document->features);
    }
    const auto found = ids.find(Platform::FoldCase(url));
    return found != ids.end() ? found->second : nullptr;
}

std::wstring TKMLParser::FetchLayer(const std::wstring& location) {
    switch (TKMLFileManager::GetLocationKind(location)) {
    case Kind::Relative: return m_manager.baseFolder + location;
    case Kind::Local: return location;
    case Kind::Web:
        m_layerFile = TemporaryName(L"/afkml_", location);
        return Fetch(location, m_layerFile) ? m_layerFile : L"";
    default: return {};
    }
}

TKMLPicture TKMLParser::ReadPicture(const std::wstring& href) {
    const std::wstring name = ExtractBareFileName(href);
    const bool isFetched = TKMLFileManager::GetLocationKind(href) != Kind::Web;
    const std::wstring path = isFetched && IsPictureName(name) ? ResolveResource(href) : L"";
    const auto file = path.empty() ? std::nullopt : Platform::ReadFileContent(path);
    const auto image = file ? CXTPImage::Decode({reinterpret_cast<const BYTE*>(file->data()), file->size()}) : nullptr;
    return image ? TKMLPicture{name, std::make_shared<const std::string>(*file), image->GetSize()} : TKMLPicture{};
}

std::wstring TKMLParser::FetchResource(const std::wstring& href) {
    const bool isKept = !m_manager.resourceFolder.empty();
    const std::wstring target = isKept ? PathFor(ExtractBareFileName(href)) : TemporaryName(L"/afres_", href);
    if (!isKept)
        m_resourceFile = target;
    return target.empty() || PathFileExistsW(target.c_str()) || Fetch(href, target) ? target : L"";
}

bool TKMLParser::Fetch(const std::wstring& url, const std::wstring& target) {
    const auto bytes = m_manager.Download(url);
    return bytes && !bytes->empty() && Platform::ReplaceFileContent(target, *bytes);
}

std::wstring TKMLParser::TemporaryName(std::wstring_view start, const std::wstring& url) {
    return m_folder.Path() + std::wstring(start) + std::to_wstring(m_downloads++) + ExtractExtension(url);
}

std::wstring TKMLParser::OwnCopy(const std::wstring& path) {
    if (m_manager.resourceFolder.empty())
        return path;
    const std::wstring copy = PathFor(ExtractBareFileName(path));
    if (!copy.empty())
        CopyPicture(path, copy);
    return copy;
}

std::wstring TKMLParser::PathFor(const std::wstring& picture) const {
    return picture.empty() ? L"" : m_manager.baseFolder + m_manager.resourceFolder + picture;
}

void TKMLParser::TakeRoot(std::shared_ptr<TKMLRoot> root) {
    m_ids.clear();
    m_pictures.clear();
    m_newPictures.clear();
    m_root = std::move(root);
}

} // namespace LumoLayer
