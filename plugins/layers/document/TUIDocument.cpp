#include "plugins/layers/document/TUIDocument.h"

#include "platform/windows/MessageBox.h"
#include "plugins/layers/document/CityNames.h"
#include "plugins/layers/document/LayerFile.h"
#include "plugins/layers/document/Moments.h"

#include <cwchar>

using namespace VeskCore;

namespace LumoLayer {

TUIDocument::TUIDocument(TDocumentSurroundings around)
    : TUIFolder(*this), surroundings(std::move(around)), FParsers{surroundings.parser} {
    FName = L"Дополнительные слои";
    FDescription = L"Отображение дополнительных пользовательских слоев, включая слой «Заметки на карте».\r\n\r\n"
                   L"В выпадающем списке можно включить или отключить отображение каждого отдельного "
                   L"пользовательского слоя.";
    FTreeIcon = surroundings.documentIcon;
    FAllScales = true;
    FHideLabel = true; // as for all that comes without a look
    static_cast<TIconLook&>(*this) = {surroundings.defaultIcon, L"defpin.png", 0.5, 1};

    ApiCall([&] {
        FSelection = Ask(surroundings.map.Map, &IMap::GetSelection, L"LumoLayerSelector", VARIANT_TRUE);
        Tell(FSelection, &ISelection::put_Color, 0x0066FF);
    });
    TUIFolder::UpdatePresentation();
}

TUIDocument::~TUIDocument() {
    Close();
}

void TUIDocument::Close() {
    FClosed = true;
    AbortDownloads();
    Clear();
    ReleaseImplementor(FLayer);
    if (const auto selection = std::exchange(FSelection, nullptr))
        selection->RemoveAllFeatures();
}

void TUIDocument::ApplyTimeFilter() {
    FNow = Now(); // so that what is on now follows the clock
}

TUIObject* TUIDocument::FindObject(ULONG handle) {
    const auto found = FObjects.find(handle);
    return found != FObjects.end() ? found->second : nullptr;
}

TUILayerObject* TUIDocument::TakeIdentifiedObject() {
    return dynamic_cast<TUILayerObject*>(FindObject(std::exchange(FIdentifiedObject, 0)));
}

std::unique_ptr<TUIObject> TUIDocument::InsertChild(std::unique_ptr<TUIObject> object, TUIObject& before) {
    if (Find(before) - FChildren.begin() < FUserPartStart)
        ++FUserPartStart;
    return TUIFolder::InsertChild(std::move(object), before);
}

std::unique_ptr<TUIObject> TUIDocument::RemoveChild(TUIObject& child) {
    if (Find(child) - FChildren.begin() < FUserPartStart)
        --FUserPartStart;
    return TUIFolder::RemoveChild(child);
}

void TUIDocument::DestroyChildren(int first, int last) {
    const auto begin = FChildren.begin() + first;
    const auto end = FChildren.begin() + last;
    const std::vector<std::unique_ptr<TUIObject>> removed(std::make_move_iterator(begin), std::make_move_iterator(end));
    FChildren.erase(begin, end);
}

// Parsers

/// While a parser reads or waits for the web, others have to do its work.
std::shared_ptr<TKMLParser> TUIDocument::FreeParser() {
    auto free = std::ranges::find_if(FParsers, [](const auto& parser) { return !parser->IsBusy(); });
    if (free == FParsers.end())
        free = FParsers.insert(free, std::make_shared<TKMLParser>());
    if (free != FParsers.begin()) {
        const TKMLFileManager& main = FParsers.front()->FileManager();
        TKMLFileManager& manager = (*free)->FileManager();
        manager.baseFolder = main.baseFolder;
        manager.resourceFolder = main.resourceFolder;
        manager.proxySettings = main.proxySettings;
    }
    (*free)->isReload = (*free)->isOwn = false;
    return *free;
}

void TUIDocument::AbortDownloads() {
    for (const auto& parser : FParsers)
        parser->FileManager().Abort();
}

std::optional<TLayerFile> TUIDocument::Read(const std::wstring& fileName, bool isOwn) {
    const auto parser = FreeParser();
    parser->isOwn = isOwn;
    return TLayerFile::Read(parser, fileName, [&] { return !FClosed; });
}

// The two parts

std::wstring TUIDocument::IssueDateText() const {
    SYSTEMTIME issued{};
    VariantTimeToSystemTime(surroundings.view.GetIssueDate(), &issued);
    wchar_t text[std::size(L"YYYYMMDD")];
    std::swprintf(text, std::size(text), L"%04u%02u%02u", issued.wYear, issued.wMonth, issued.wDay);
    return text;
}

bool TUIDocument::AppendPart(const std::wstring& fileName, const std::function<bool(const TKMLDocument&)>& onRead) {
    bool isLoaded = false;
    ApiCall([&] {
        const auto file = Read(fileName, true);
        if (!file || !file->document || !onRead(*file->document))
            return;
        // The file is named after the city, and the layer in the legend keeps its name.
        const TCommonValues own = *this;
        FLoading = true;
        LoadFromKML(file->document, *file->parser, false, nullptr, *file->document);
        static_cast<TCommonValues&>(*this) = own;
        isLoaded = true;
    });
    FLoading = false;
    return isLoaded;
}

bool TUIDocument::LoadReleasePart(const std::wstring& fileName, bool distrustIndices) {
    const bool isLoaded = AppendPart(fileName, [&](const TKMLDocument& element) {
        if (distrustIndices)
            FDistrustIndices = true;
        else if (element.issueDate == IssueDateText())
            FDistrustIndices = false;
        return true;
    });
    FUserPartStart = ChildCount();
    return isLoaded;
}

bool TUIDocument::AppendUserPart(const std::wstring& fileName) {
    return AppendPart(fileName, [&](const TKMLDocument&) {
        if (FUserPartStart < 0)
            FUserPartStart = ChildCount();
        return true;
    });
}

void TUIDocument::RemoveUserPart() {
    DestroyChildren(std::max(FUserPartStart, 0), ChildCount());
}

TUIDocument::Opened TUIDocument::RestoreUserPart(const std::wstring& fileName,
                                                 const std::function<void(TUIObject&)>& onRemove) {
    Opened opened{OpenResult::Unreadable};
    int oldEnd = ChildCount();
    const bool isLoaded = AppendPart(fileName, [&](const TKMLDocument& element) {
        oldEnd = ChildCount();
        if (!IsNameOfCity(element.mapName, surroundings.cityName)) {
            opened = {OpenResult::OtherCity, element.mapName};
            return false;
        }
        FDistrustIndices = true; // the backup doesn't say of which issue it is
        return true;
    });
    if (!isLoaded) {
        DestroyChildren(std::min(oldEnd, ChildCount()), ChildCount());
        return opened;
    }
    const int start = std::max(FUserPartStart, 0);
    for (int i = start; i < oldEnd; ++i)
        onRemove(Child(i));
    DestroyChildren(start, oldEnd);
    surroundings.onChanged();
    return {OpenResult::Done};
}

bool TUIDocument::IsInUserPart(const TUIObject& object) const {
    const TUIObject* top = &object;
    while (top->FParent && top->FParent != this)
        top = top->FParent;
    const auto releaseEnd = FChildren.begin() + std::max(FUserPartStart, 0);
    return std::ranges::find(FChildren.begin(), releaseEnd, top, &std::unique_ptr<TUIObject>::get) == releaseEnd;
}

// Saving

static bool Save(const std::wstring& fileName, const std::function<std::shared_ptr<TKMLParser>()>& describe) {
    bool isSaved = false;
    ApiCall([&] { isSaved = describe()->Save(fileName, true); });
    return isSaved;
}

std::shared_ptr<TKMLParser>
TUIDocument::Describe(const std::wstring& fileName, const std::vector<TUIObject*>& objects,
                      const std::function<void(TKMLDocument&, const TKMLParser&)>& complete) {
    // A draft may pause, while others use the parsers. It must not go on after another save, which gives the objects
    // other styles, and so counts as a new object.
    const auto parser = fileName.empty() ? FDraftParser : FreeParser();
    ++FLastHandle;
    const HRESULT result = ApiCall([&] {
        parser->NewDocument(fileName);
        TKMLDocument& element = parser->Root()->AddDocument();
        element.mapName = surroundings.cityName;
        for (TUIObject* object : objects)
            object->SaveStyle(element, *parser);
        for (TUIObject* object : objects)
            object->SaveToKML(element, *parser);
        complete(element, *parser);
    });
    EndSave();
    if (FAILED(result))
        RefuseCall(result);
    return parser;
}

std::shared_ptr<TKMLParser> TUIDocument::DescribePart(const std::wstring& fileName, int first, int last,
                                                      const std::wstring& issueDate) {
    std::vector<TUIObject*> objects;
    for (int i = first; i < last; ++i)
        if (!Child(i).FReadOnly)
            objects.push_back(&Child(i));
    return Describe(fileName, objects, [&](TKMLDocument& element, const TKMLParser&) {
        element.name = surroundings.cityName;
        element.issueDate = issueDate;
        if (first < last)
            SaveLayer(element);
    });
}

std::shared_ptr<TKMLParser> TUIDocument::DescribeReleasePart(const std::wstring& fileName) {
    return DescribePart(fileName, 0, std::max(FUserPartStart, 0), IssueDateText());
}

std::shared_ptr<TKMLParser> TUIDocument::DescribeUserPart(const std::wstring& fileName) {
    return DescribePart(fileName, std::max(FUserPartStart, 0), ChildCount(), L"");
}

bool TUIDocument::SaveReleasePart(const std::wstring& fileName) {
    return Save(fileName, [&] { return DescribeReleasePart(fileName); });
}

bool TUIDocument::SaveUserPart(const std::wstring& fileName) {
    return Save(fileName, [&] { return DescribeUserPart(fileName); });
}

TKMLDraft TUIDocument::DraftReleasePart() {
    return DescribeReleasePart(L"")->TakeDraft();
}

TKMLDraft TUIDocument::DraftUserPart() {
    return DescribeUserPart(L"")->TakeDraft();
}

bool TUIDocument::SaveObject(const std::wstring& fileName, TUIObject& object) {
    const auto describe = [](TKMLDocument& element, const TKMLParser& parser) { element.name = parser.SourceName(); };
    if (Save(fileName, [&] { return Describe(fileName, {&object}, describe); }))
        return true;
    MessageBoxW(surroundings.view.GetHandle(), L"Файл недоступен для записи. Запись отменена.", L"Ошибка сохранения",
                MB_OK | MB_ICONERROR);
    return false;
}

// Other files

std::wstring TUIDocument::Opened::Complaint() const {
    switch (result) {
    case OpenResult::OtherCity: return L"Файл был создан для города \"" + mapName + L"\".";
    case OpenResult::Unreadable: return L"Файл недоступен для чтения или испорчен.";
    default: return L"Неверный формат файла KML";
    }
}

TUIDocument::Opened TUIDocument::OpenFile(const std::wstring& fileName, bool readOnly,
                                          const std::function<void(TUIObject&)>& onAdded) {
    Opened opened{OpenResult::Unreadable};
    ApiCall([&] {
        FNow = Now();
        const auto file = Read(fileName, false);
        if (!file)
            return;
        opened.omitted = file->parser->Omitted();
        opened.mapName = file->document ? file->document->mapName : L"";
        const bool isForThisCity = IsNameOfCity(opened.mapName, surroundings.cityName);
        opened.result = isForThisCity ? OpenResult::Done : OpenResult::OtherCity;
        if (opened.result != OpenResult::Done)
            return;
        opened.first = Show(MakeObjects(*file, readOnly), onAdded);
        if (!readOnly)
            surroundings.onChanged();
    });
    return opened;
}

/// Gives their handles.
std::vector<ULONG> TUIDocument::MakeObjects(const TLayerFile& file, bool readOnly) {
    const auto isOn = [&](const auto& child) {
        return !child->FHasTimeSpan || (child->FBegin <= FNow && child->FEnd >= FNow);
    };
    FDistrustIndices = true;
    const int start = ChildCount();
    for (TKMLFeature* feature : file.features) {
        const int before = ChildCount();
        const HRESULT result =
            ApiCall([&] { CreateChildFromKML(file.document, *file.parser, readOnly, nullptr, *feature); });
        if (SUCCEEDED(result) && (!readOnly || std::all_of(FChildren.begin() + before, FChildren.end(), isOn)))
            continue;
        DestroyChildren(before, ChildCount());
        break;
    }
    std::vector<ULONG> made;
    for (int i = start; i < ChildCount(); ++i)
        made.push_back(Child(i).FHandle);
    return made;
}

TUIObject* TUIDocument::Show(const std::vector<ULONG>& handles, const std::function<void(TUIObject&)>& onAdded) {
    for (const ULONG handle : handles)
        if (TUIObject* object = FindObject(handle)) { // the handler of another may have handled messages
            object->UpdateAll();
            Fire(onAdded, *object);
        }
    return handles.empty() ? nullptr : FindObject(handles.front());
}

// Groups

void TUIDocument::ReloadGroup(const std::wstring& source, TUIGroup& group) {
    if (IsReloading())
        return;
    const ULONG handle = FReloading = group.FHandle;
    ApiCall([&] {
        const auto parser = FreeParser();
        parser->isReload = true;
        const auto file = TLayerFile::Read(parser, source, [&] { return FindObject(handle) && !FTimersPaused; });
        if (!file || (!file->document && file->features.empty()))
            return;
        const auto old = group.ReloadFrom(file->document, *file->parser, file->features);
        Fire(surroundings.onGroupReloaded, group);
    });
    FReloading = 0;
}

void TUIDocument::StopReload(const TUIGroup& group) {
    if (FReloading == group.FHandle)
        AbortDownloads();
}

void TUIDocument::StartGroupTimers() {
    FTimersEnabled = true;
    FTimersPaused = false;
    for (TUIGroup* group : FGroups)
        group->StartTimers();
}

void TUIDocument::PauseGroupTimers() {
    FTimersPaused = true;
    for (TUIGroup* group : FGroups)
        group->PauseTimer();
}

} // namespace LumoLayer
