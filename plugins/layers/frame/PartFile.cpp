#include "plugins/layers/frame/PartFile.h"

#include "platform/files/FileContent.h"
#include "platform/files/Files.h"
#include "plugins/layers/document/CityNames.h"
#include "plugins/layers/frame/LayerFiles.h"
#include "plugins/layers/kml/OtherChanges.h"
#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {
namespace {

/// Another process may save at the same time, as when the user logs off.
constexpr const wchar_t* kLock = L"Local\\VeskLayers";

std::wstring PicturesIn(const std::wstring& folder) {
    return folder + L"files/";
}

std::wstring ReferToPicture(const std::wstring& name) {
    return L"files\\" + name;
}

/// The same layers for another folder, which gets their pictures. Empty when that is no layer file.
std::string MovedLayers(const std::string& text, const std::wstring& from, const std::wstring& to) {
    TKMLDraft draft{ReadLayers(text)};
    const auto link = [&](std::wstring& href) {
        const std::wstring name = ExtractBareFileName(href);
        if (auto picture =
                href == ReferToPicture(name) ? Platform::ReadFileContent(PicturesIn(from) + name) : std::nullopt)
            draft.pictures.push_back({&href, name, std::make_shared<const std::string>(std::move(*picture))});
    };
    const TKMLDocument* const document = draft.root ? draft.root->FirstDocument() : nullptr;
    if (!document)
        return {};
    for (const auto& selector : document->styles)
        if (const auto* style = dynamic_cast<const TKMLStyle*>(selector.get())) {
            if (style->IconStyle && style->IconStyle->Icon)
                link(style->IconStyle->Icon->href);
            if (style->ListStyle)
                link(style->ListStyle->href);
        }
    draft.StorePictures(PicturesIn(to), ReferToPicture);
    return draft.FileContent().Bytes();
}

UnknownParts UnknownPartsIn(const LongContent& file) {
    constexpr std::size_t kMost = 1 << 24; // of more, the elements would take a gigabyte
    const std::string bytes = file.Size() <= kMost ? file.Bytes() : "";
    const TKMLDraft known{ReadLayers(bytes)};
    return known.root ? UnknownParts(bytes, known.FileContent().Bytes()) : UnknownParts();
}

LongContent WithParts(LongContent file, const UnknownParts& unknown) {
    return unknown.IsEmpty() ? std::move(file) : unknown.AddedTo(file.Bytes());
}

class LayerFormat final : public UserFormat {
public:
    LayerFormat(const std::wstring& folder, const std::wstring& baseName, const std::wstring& city)
        : m_folder(folder), m_own(FileNamedLike(baseName, folder)), m_city(city) {}

    Owner OwnerOf(const std::wstring& path) const override {
        // Only older versions name all files after the city. This one's is that of another city file, and so is any
        // beside an own one.
        if (path != m_own && path == FileNamedLike(m_city, m_folder) &&
            (PathFileExistsW(m_own.c_str()) || Descent::IsStatedIn(path)))
            return Owner::OtherCity;
        const std::wstring city = CityOfFile(path);
        return city.empty() ? Owner::Unknown : IsNameOfCity(city, m_city) ? Owner::ThisCity : Owner::OtherCity;
    }

    std::optional<LongContent> Join(const std::wstring& path, const LongContent& present, const LongContent& former,
                                    const LongContent& own) const override {
        const std::wstring folder = path.substr(0, path.rfind(L'/') + 1);
        const std::string theirs =
            folder == m_folder ? present.Bytes() : MovedLayers(present.Bytes(), folder, m_folder);
        const TKMLDraft joined{ReadLayers(own.Size() > 0 ? own.Bytes() : theirs)};
        TKMLDocument* const document = joined.root ? joined.root->FirstDocument() : nullptr;
        if (!document || (own.Size() > 0 && !TakeUpChanges(*document, former.Bytes(), theirs)))
            return std::nullopt;
        return own.Size() == 0
                   ? LongContent(theirs)
                   : WithParts(WithParts(joined.FileContent(), UnknownPartsIn(theirs)), UnknownPartsIn(own));
    }

private:
    const std::wstring m_folder;
    const std::wstring m_own;
    const std::wstring m_city;
};

} // namespace

PartFile::PartFile(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName,
                   UserFile::Tell tell)
    : m_pictures(PicturesIn(folder)),
      m_file(L"слои", kLock, LayerPlaces(folder, baseName, cityName),
             std::make_shared<LayerFormat>(folder, baseName, cityName), std::move(tell)) {}

UserFile::Opened PartFile::Open() {
    const UserFile::Opened opened = m_file.Open();
    m_loadedPath = opened.path;
    return opened;
}

void PartFile::CopyFrom(const std::wstring& path) {
    m_file.Save([&] { return LongContent::Read(path).value_or(LongContent()); }, false);
}

SaveResult PartFile::Save(const TKMLDraft& draft, bool isLastChance) {
    if (!m_loadedPath.empty())
        m_unknown = UnknownPartsIn(LongContent::Read(std::exchange(m_loadedPath, {})).value_or(LongContent()));
    SaveResult missing;
    const auto describe = [&] {
        missing = draft.StorePictures(m_pictures, ReferToPicture);
        return WithParts(draft.FileContent(), m_unknown);
    };
    if (SaveResult failure = m_file.Save(describe, isLastChance, [&] { draft.ofGroups.DropOthers(m_pictures); }))
        return failure;
    if (missing)
        missing->detail = L"картинку";
    return missing;
}

} // namespace LumoLayer
