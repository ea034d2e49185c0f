#include "plugins/layers/frame/LayerStorage.h"

#include "platform/sync/NamedLock.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/windows/MessageBox.h"
#include "plugins/layers/forms/LayerFileDialogs.h"
#include "plugins/layers/icons/TIconChooseForm.h"

#include <filesystem>

namespace LumoLayer {
namespace {

constexpr const wchar_t* kCaption = L"Дополнительные слои";
/// Another process may save at the same time, as when the user logs off.
constexpr const wchar_t* kSavingMutex = L"Local\\VeskLayers";

void MakeFolder(const std::wstring& path) {
    std::error_code ignored; // saving fails then
    std::filesystem::create_directories(Platform::NativePath(path), ignored);
}

} // namespace

LayerStorage::LayerStorage(TLayerSession& session, TLayerTree& tree)
    : m_session(session), m_tree(tree), m_baseName(session.View.GetBaseFileName()),
      m_cityName(session.View.GetBaseName()), m_saver(L"слои", [this] { return TakeParts(); }) {
    MakeFolder(session.UserFolder + L"files/default");
    MakeFolder(session.ReleaseFolder + L"files");
}

FoundLayerFile LayerStorage::FindReleaseFile() const {
    return FindLayerFile(m_session.ReleaseFolder, m_baseName, m_cityName);
}

std::wstring LayerStorage::FindUserFile() const {
    return FindLayerFile(m_session.UserFolder, m_baseName, m_cityName).path;
}

bool LayerStorage::TakesLongToLoad() const {
    return m_session.Document->IsLarge(FindReleaseFile().path) || m_session.Document->IsLarge(FindUserFile());
}

void LayerStorage::LoadAtStart() {
    if (LoadParts() && m_session.Document->ShowAll())
        ShowTree();
    else if (!m_session.Closing)
        BeginAnew();
    if (m_session.Closing) // what isn't whole replaces no file
        return;
    m_session.Loading = false;
    if (m_changes != m_savedChanges) // meanwhile nothing could be saved
        SaveWithinAMinute();
    HasAllLayers(m_session.View.GetHandle());
}

void LayerStorage::BeginAnew() {
    m_tree.Clear();
    m_session.Document->RemoveBothParts();
    m_isLoadStopped = true;
    ReleaseLoadOk = UserLoadOk = false;
    const auto unread = [this](const std::wstring& folder) {
        return std::make_shared<PartFile>(folder, m_baseName, m_cityName, L"");
    };
    m_userPart = unread(m_session.UserFolder);
    m_sparePart = unread(m_session.UserFolder + L"unsaved/");
    m_savedChanges = m_changes;
}

bool LayerStorage::HasAllLayers(HWND owner) const {
    if (m_isLoadStopped)
        MessageBoxW(owner, L"Слои не загружены. Они появятся, когда город откроется снова.", kCaption,
                    MB_OK | MB_ICONINFORMATION);
    return !m_isLoadStopped;
}

bool LayerStorage::LoadParts() {
    using Result = TUIDocument::OpenResult;
    TUIDocument& document = *m_session.Document;
    document.UseFolder(m_session.ReleaseFolder);
    const FoundLayerFile release = FindReleaseFile();
    m_releasePart = std::make_shared<PartFile>(m_session.ReleaseFolder, m_baseName, m_cityName, release.path);
    const Result releaseResult =
        release.path.empty() ? Result::Done : document.LoadReleasePart(release.path, release.isOfOtherCity);
    ReleaseLoadOk = releaseResult == Result::Done;
    if (releaseResult == Result::Stopped)
        return false;

    document.UseFolder(m_session.UserFolder);
    UserFile = FindUserFile();
    m_userPart = std::make_shared<PartFile>(m_session.UserFolder, m_baseName, m_cityName, UserFile);
    // Only files that were saved together agree on the numbers of buildings.
    if (UserFile != OwnLayerFile(m_session.UserFolder, m_baseName, m_cityName))
        document.FDistrustIndices = true;
    if (document.FDistrustIndices)
        ChangedByThemselves(); // the next start need not look for the addresses again
    const Result userResult = UserFile.empty() ? Result::Done : document.AppendUserPart(UserFile);
    UserLoadOk = userResult == Result::Done;
    if (!UserLoadOk) // as if another had written it: a save puts it aside, and doesn't replace it
        m_userPart = std::make_shared<PartFile>(m_session.UserFolder, m_baseName, m_cityName, L"");
    return userResult != Result::Stopped && LoadSparePart();
}

bool LayerStorage::LoadSparePart() {
    const std::wstring folder = m_session.UserFolder + L"unsaved/";
    const std::wstring path = OwnLayerFile(folder, m_baseName, m_cityName);
    m_sparePart = std::make_shared<PartFile>(folder, m_baseName, m_cityName, path);
    m_session.Document->UseFolder(folder);
    const auto result = m_session.Document->AppendUserPart(path);
    m_session.Document->UseFolder(m_session.UserFolder);
    if (result == TUIDocument::OpenResult::Done)
        ChangedByThemselves(); // its content belongs into the user's file
    return result != TUIDocument::OpenResult::Stopped;
}

void LayerStorage::ShowTree() {
    m_tree.Clear();
    ApiCall([this] { AddMissingNodes(); });
    AddShippedLayers();
    if (m_session.Closing)
        return;
    if (UserFile.empty())
        ImportMapNotes();
    UpdateTimeSpans();
}

void LayerStorage::AddMissingNodes() {
    TUIDocument& document = *m_session.Document;
    for (int index = 0; index < document.ChildCount(); ++index)
        if (!document.Child(index).FNode)
            m_tree.AddObjectNode(document.Child(index), nullptr);
}

void LayerStorage::UpdateTimeSpans() {
    m_session.TimeSpanCount = m_tree.CountTimeSpans();
    m_session.UpdateTimePanel();
}

void LayerStorage::AddShippedLayers() {
    const std::wstring program =
        Platform::AskText([](DWORD size, wchar_t* buffer) { return GetModuleFileNameW(nullptr, buffer, size); });
    const std::wstring folder = program.substr(0, program.rfind(L'/') + 1) + L"Plugins/LumoLayer/";

    std::vector<std::wstring> paths;
    for (const std::wstring& path : FilesWithExtension(folder, L".kml"))
        if (path != UserFile && IsMadeForCity(path, m_cityName))
            paths.push_back(path);
    // These are asked for their city when they are open.
    std::ranges::copy(FilesWithExtension(folder, L".kmz"), std::back_inserter(paths));

    for (const std::wstring& path : paths)
        if (!m_session.Closing)
            m_session.Document->OpenFile(path, true, [&](TUIObject& added) { m_tree.AddObjectNode(added, nullptr); });
    if (!paths.empty() && !m_session.Closing)
        m_session.Map.Invalidate(true);
}

void LayerStorage::ImportMapNotes() {
    const TJQRaster& icon = TIconChooseForm::rasPicts().Items[TIconChooseForm::kNote];
    const std::wstring notes = UserFolderOf(L"MapNotes") + m_cityName + L".mns";
    TUIFolder& folder =
        m_session.Document->AddMapNotesFolder(notes, icon.GetPicture(), icon.Tag, m_session.UserFolder + L"files/");
    m_tree.AddObjectNode(folder, nullptr);
    m_session.Map.Invalidate(true);
}

void LayerStorage::Changed() {
    ++m_changes;
    m_saver.Changed();
}

void LayerStorage::ChangedByThemselves() {
    ++m_changes;
    SaveWithinAMinute();
}

void LayerStorage::SaveWithinAMinute() {
    constexpr UINT kMinute = 60'000;
    const auto save = [this] {
        if (m_changes != m_savedChanges)
            m_saver.Changed();
    };
    if (!m_minute.IsRunning())
        m_minute.Start(save, kMinute);
}

void LayerStorage::Save() {
    constexpr const wchar_t* kQuestion = L"Обнаружена ошибка загрузки контента в начале работы.\r\n"
                                         L"Сохранение приведет к потере данных прошлых сессий.\r\n"
                                         L"Продолжить сохранение?";
    const auto isWanted = [&] {
        return MessageBoxW(m_session.View.GetHandle(), kQuestion, L"Запрос сохранения файла",
                           MB_ICONQUESTION | MB_YESNO) == IDYES;
    };
    if (!UserLoadOk && !m_isLoadStopped) {
        UserLoadOk = isWanted();
        ++m_changes;
    }
    m_saver.Finish();
}

AutoSaver::Writer LayerStorage::TakeParts() {
    const unsigned changes = m_changes;
    // At the end that of another view may be the last one, and has to take up this one's.
    if (m_session.Loading || (changes == m_savedChanges && (m_isLoadStopped || m_userPart->IsUnchanged())))
        return {};
    TUIDocument& document = *m_session.Document;
    const auto user = std::make_shared<TKMLDraft>(document.DraftUserPart());
    const auto release = std::make_shared<TKMLDraft>(ReleaseLoadOk ? document.DraftReleasePart() : TKMLDraft());
    return [this, changes, user, release, isReplaced = UserLoadOk] {
        const Platform::NamedLock lock(kSavingMutex);
        SaveResult failure = (isReplaced ? m_userPart : m_sparePart)->Save(*user);
        if (!failure && isReplaced)
            m_sparePart->Remove();
        // It vouches for the numbers of buildings in both, and so must not outrun a part that found no room.
        if (!failure && release->root)
            failure = m_releasePart->Save(*release);
        if (!failure)
            m_savedChanges = changes;
        return failure;
    };
}

void LayerStorage::BackupSave(HWND owner) {
    if (!HasAllLayers(owner))
        return;
    const std::wstring path = AskArchiveToSave(owner);
    if (path.empty() || m_session.Closing)
        return;
    m_session.Document->UseFolder(m_session.UserFolder);
    bool isSaved = false;
    ApiCall([&] { isSaved = m_session.Document->SaveUserPart(path); });
    if (isSaved)
        MessageBoxW(owner, L"Резервная копия создана", kCaption, MB_OK);
    else
        MessageBoxW(owner, L"Файл резервной копии не сохранен", L"Ошибка", MB_OK | MB_ICONERROR);
}

void LayerStorage::BackupRestore(HWND owner) {
    if (!HasAllLayers(owner))
        return;
    constexpr const wchar_t* kQuestion = L"Объект, который вы редактируете, не сохранен и пропадет.\r\n"
                                         L"Восстановить слои?";
    if (m_session.PropertyDialog->IsOpen() &&
        MessageBoxW(owner, kQuestion, kCaption, MB_YESNO | MB_DEFBUTTON2 | MB_ICONWARNING) != IDYES)
        return;
    const std::wstring path = AskFileToOpen(owner, kArchives);
    if (path.empty() || m_session.Closing)
        return;
    const TUIDocument::Opened restored = Restore(path);
    if (m_session.Closing || restored.result == TUIDocument::OpenResult::Stopped)
        return;
    if (restored.result == TUIDocument::OpenResult::Done)
        MessageBoxW(owner, L"Слои восстановлены из резервной копии", kCaption, MB_OK);
    else
        MessageBoxW(owner, restored.Complaint().c_str(), L"Ошибка загрузки", MB_OK | MB_ICONERROR);
}

TUIDocument::Opened LayerStorage::Restore(const std::wstring& path) {
    const std::shared_ptr<TUIDocument> document = m_session.Document;
    m_session.ClearMapHighlights();
    document->PauseGroupTimers();
    m_session.Document->UseFolder(m_session.UserFolder);
    const auto restored = document->RestoreUserPart(path, [this](TUIObject& object) {
        m_session.PropertyDialog->Cancel(); // does nothing when it is closed
        m_tree.DeleteNode(object);
    });
    if (m_session.Closing)
        return restored;
    if (restored.result == TUIDocument::OpenResult::Done) {
        AddMissingNodes();
        document->UpdateAll();
        AddShippedLayers();
        UpdateTimeSpans();
        m_session.Map.Invalidate(true);
    }
    document->StartGroupTimers();
    return restored;
}

} // namespace LumoLayer
